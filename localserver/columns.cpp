/*
 * Compares the tables of the content with a fixed list of the columns that each must have and of
 * what their cells may hold. columnFaults goes through that list; check turns one entry into pairs
 * of name and kind, looks for missing and unknown columns, and hands every cell to faultOf. Each
 * fault becomes a line of text, and nothing is changed or stopped. A new column must be entered in
 * the list too, or it is reported as unknown.
 */
#include "localserver/columns.h"

#include "localserver/form.h"

#include <algorithm>

namespace localserver {

namespace {

struct Columns {
    // The name under which the content has the table. Only the part after the last slash appears
    // in messages.
    const char* table;
    // Pairs divided by single blanks. The pieces of a long text are joined as they stand, so each
    // piece but the last must end in a blank; without it the last name of one and the first of the
    // next would become one column.
    const char* columns;
};

// A name alone holds a number. Others say what they hold: "text", "list" (numbers with blanks and signs
// between them), or one of these words. After a "?" a cell may be empty.
constexpr Columns known[] = {
    {"chapters", "no name=text screens=text music=text boss=text"},
    {"events", "no chapter stage steps=text"},
    {"fights",
     "no mode=challenge|trial|timeRift|guildDefense name=text lv stamina waves=text rules "
     "background=text drops=list"},
    {"heroes", "no weapon stage lv outfit=list"},
    {"masters/heroMasters",
     "no id name=text gender=m|f|n atb attackType=p|m weaponType=?text armorType=?text spWeapon defHP "
     "defSTR defAGI defINT defHPR defSPR defLUC talent=text intro=?text"},
    {"masters/itemMasters/accessories",
     "no name=text grade price onlySex=?text def mr maxhp ac eva hpRecover energyRecover STR AGI INT "
     "atk matk atkCritical magicCritical hpAbsorption info=text"},
    {"masters/itemMasters/armour",
     "no name=text grade price onlySex=?text def mr maxhp ac eva hpRecover energyRecover STR AGI INT "
     "atk matk atkCritical magicCritical hpAbsorption info=text"},
    {"masters/itemMasters/goods", "no name=text grade price value type=? soul=? info=text"},
    {"masters/itemMasters/materials",
     "no name=text grade price equipLevel recipe=?text atk matk def mr maxhp STR AGI INT hpRecover ac "
     "info=text"},
    {"masters/itemMasters/weapons",
     "no name=text grade price attribute attackType=p|m skillID skillUID=? onlyEquip=?text atk matk STR "
     "AGI INT maxhp eva hit hpRecover acBreak atkCritical magicCritical info=text"},
    {"masters/skillMasters",
     "id like=? "
     "skill1type=?p|m skill1name=?text skill1dis=?text skill1res=?text skill1def=?list skill1growth=?list "
     "skill2type=?p|m skill2name=?text skill2dis=?text skill2res=?text skill2def=?list skill2growth=?list "
     "skill3type=?p|m skill3name=?text skill3dis=?text skill3res=?text skill3def=?list skill3growth=?list"},
    {"missions",
     "key=text group=text no after=?text task=text times reward=text item qty img=text name=text info=text"},
    {"monsters",
     "no maxhp atk matk def mr AGI range line=front|middle|back cycle=list skill1=?p|m skill2=?p|m "
     "skill3=?p|m size=?s|b|h species=?text variant=?text"},
    {"nodes", "no chapter screen x y img=text name=text charImg=?text tips=?text"},
    {"ordealStages",
     "no name=text lv stamina waves=text rules background=text drops=list point=? info=text rule=?text"},
    {"ordeals", "no name=text info=text day=? key=? minutes=? stage=? points=?text text=?text"},
    {"players", "no name=text lv idle party=list promotions evolutions"},
    {"slots", "kinds=list color slot1no slot2no slot3no slot4no slot5no slot6no"},
    {"speakers", "who=text scale middle halfHeight looks=left|right dims"},
    {"stages",
     "no chapter mapno name=text type stamina lv waves=text rules background=text drops=list "
     "guest=?list info=text"},
    {"treasures", "no items=list qty"},
};

// Nothing when the cell holds what it should.
std::string faultOf(std::string_view kind, const Value& cell) {
    std::string text = cell.text("");
    bool mayBeEmpty = kind.starts_with('?');
    // The mark must go before the kind is compared: "?text" is then treated as "text", and a lone
    // "?" becomes the empty kind, a number that may be left out.
    if (mayBeEmpty) kind.remove_prefix(1);
    // Settled before the kinds, so none of the tests below meets an empty cell. With "?p|m" an
    // empty cell passes, with "p|m" it is a fault.
    if (text.empty()) return mayBeEmpty ? "" : "is empty";
    if (kind == "text") return "";
    if (kind.empty()) return cell.isNumber() ? "" : "is no number: " + text;
    if (kind == "list") {
        // Looks only at which characters occur, not at their order: "10003-30401-0-0" passes,
        // while a comma or a letter makes the cell a fault.
        bool isList = text.find_first_not_of("0123456789.-/ ") == std::string::npos;
        return isList ? "" : "is no list of numbers: " + text;
    }
    std::vector<std::string> words = split(kind, '|');
    // The whole cell must equal one of the words: for "front|middle|back", "mid" is refused.
    return std::ranges::count(words, text) ? "" : "is none of " + std::string(kind) + ": " + text;
}

void check(const Table& table, const Columns& columns, std::vector<std::string>& faults) {
    std::string file = std::string(columns.table) + ".csv";
    // "masters/itemMasters/goods.csv" becomes "goods.csv". Without a slash rfind gives npos, which
    // plus 1 is 0, so nothing is erased.
    file.erase(0, file.rfind('/') + 1);
    std::map<std::string, std::string> kinds;
    // "size=?s|b|h" is entered as "size" with the kind "?s|b|h", and a bare "lv" with an empty
    // kind.
    for (const std::string& column : split(columns.columns, ' '))
        kinds.emplace(column.substr(0, column.find('=')),
                      column.find('=') == std::string::npos ? "" : column.substr(column.find('=') + 1));
    if (table.rows.empty()) return;  // the content itself has told that
    // The first row stands for the heading of the table: its members are taken as the columns that
    // the file has.
    for (const auto& [name, cell] : table.rows.front().members())
        if (!kinds.contains(name)) faults.push_back(file + ": no column is called " + name);
    for (const auto& [name, kind] : kinds) {
        if (!table.rows.front().has(name)) {
            faults.push_back(file + ": has no column " + name);
            // A missing column is told once; going on to the rows would repeat it for each of
            // them.
            continue;
        }
        // The first cell names the row, whatever its column is called, which gives lines such as
        // "stages.csv 103: lv is empty".
        for (const Value& row : table.rows)
            if (std::string fault = faultOf(kind, row[name]); !fault.empty())
                faults.push_back(file + " " + row.members()[0].second.text("") + ": " + name + " " + fault);
    }
}

}  // namespace

std::vector<std::string> columnFaults(const Content& content) {
    std::vector<std::string> faults;
    for (const Columns& columns : known)
        check(content.table(columns.table), columns, faults);
    return faults;
}

}  // namespace localserver
