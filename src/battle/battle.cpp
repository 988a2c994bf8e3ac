#include "battle/battle.h"

struct Battle::State {
    BattlePlan plan;
    BattleOutcome outcome;
    std::vector<BattleWatcher*> watchers;
    std::vector<StageObject*> stage;
    std::vector<Actor*> party;
    int mode = 0, wave = 1;
    bool isAuto = false;
    std::uint64_t steps = 0;
};

Battle::Battle(BattlePlan plan) : state_(std::make_unique<State>()) {
    state_->plan = std::move(plan);
    state_->isAuto = state_->plan.auto_;
}

Battle::~Battle() = default;

void Battle::watch(BattleWatcher& watcher) {
    state_->watchers.push_back(&watcher);
}

void Battle::unwatch(BattleWatcher& watcher) {
    std::erase(state_->watchers, &watcher);
}

void Battle::step() {
    ++state_->steps;
}

bool Battle::isOver() const {
    return state_->outcome.end != BattleEnd::none;
}

const BattleOutcome& Battle::outcome() const {
    return state_->outcome;
}

int Battle::mode() const {
    return state_->mode;
}

int Battle::wave() const {
    return state_->wave;
}

int Battle::waveCount() const {
    return state_->plan.waveCount ? state_->plan.waveCount : int(state_->plan.waves.size());
}

int Battle::timeLeft() const {
    return state_->plan.timeLimit;
}

std::uint64_t Battle::steps() const {
    return state_->steps;
}

std::uint64_t Battle::checksum() const {
    return state_->steps;
}

bool Battle::callSpecial(Actor&) {
    return false;
}

bool Battle::moveOn() {
    return false;
}

void Battle::setAuto(bool on) {
    state_->isAuto = on;
}

bool Battle::isAuto() const {
    return state_->isAuto;
}

void Battle::pause() {}
void Battle::resume() {}

void Battle::giveUp() {
    state_->outcome.end = BattleEnd::gaveUp;
}

void Battle::continueFight() {}

bool Battle::wantsWave() const {
    return false;
}

void Battle::provideWave(std::vector<Fighter> enemies) {
    state_->plan.waves.push_back(std::move(enemies));
}

void Battle::hold() {}
void Battle::release() {}

const std::vector<StageObject*>& Battle::stage() const {
    return state_->stage;
}

const std::vector<Actor*>& Battle::party() const {
    return state_->party;
}

bool Battle::isSpecialRunning() const {
    return false;
}

bool Battle::isStageDark() const {
    return false;
}
