/*
 * Carries the counts and rows of a server reply into the local tables, and tells a lack of money
 * from other refusals.
 */
#include "equip/growth.h"

#include "server/local_store.h"

void keepCount(int no, const Value& before, const Value& after) {
    // Number 0 names no item and is skipped; counts of 3 before and 2 after add -1.
    if (no) addItem(no, after.whole() - before.whole());
}

void keepCounts(const Value& byNumber) {
    for (const auto& [no, counts] : byNumber.members())
        keepCount(Value(no).whole(), counts["bqty"], counts["aqty"]);
}

void keepPiece(const Value& row) {
    if (row.isAbsent()) return;
    saveEquip(row);
    if (row["heroNo"].whole()) localDBreload("heroes", {}, false);
}

bool isShortOfMoney(const Value& reply) {
    std::string reason = reply["info"].text("");
    return reason == "money" || reason == "gold" || reason == "gem";
}
