/*
 * Turns a reported fault into a failure of the running test, unless its text holds words that
 * mayReport has allowed. The handler is installed while static objects are built, and the listener
 * empties both lists whenever a test ends, so neither permissions nor memories reach the next one.
 */
#include "tests/faults.h"

#include "engine/log.h"

#include <gtest/gtest.h>
#include <mutex>

namespace {

std::mutex guard;  // threads of the engine report, too
std::vector<std::string> allowed;
std::set<std::string, std::less<>> told;  // in this test

class Faults : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        std::lock_guard lock(guard);
        allowed.clear();
        told.clear();
    }
};

void judge(std::string_view fault) {
    std::lock_guard lock(guard);
    bool isAllowed = std::ranges::any_of(
        allowed, [&](const std::string& words) { return fault.find(words) != fault.npos; });
    // The set is asked only after the permissions, so an allowed fault isn't remembered, and a
    // repeated one fails the test just once.
    if (!isAllowed && told.emplace(fault).second) ADD_FAILURE() << "reported: " << fault;
}

[[maybe_unused]] const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Faults);  // which deletes it
    hearReports(judge);
    return true;
}();

}  // namespace

void mayReport(std::string words) {
    std::lock_guard lock(guard);
    allowed.push_back(std::move(words));
}
