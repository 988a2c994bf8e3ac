// mode_set_party: between the choice of a fight and the fight. Whom does the player take along, who stands
// where, and does the server agree?
//
// Its post is a list: the kind of fight ("campaign", "ordeal", "crusade"), the stage, and for the crusade how
// the heroes are, who waits, and the step of the ladder. With "multi" it is the lobby of several players
// (coop/room_lobby.h).
#include "hero/crusade_preview.h"
#include "hero/helper_page.h"
#include "server/loaders.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/screen_pages.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/notice.h"
#include "ui/tap_mark.h"
#include "ui/title.h"
#include "windows/fight_gate.h"
#include "windows/hero_picker.h"
#include "windows/hero_popup.h"
#include "windows/party_slots.h"
#include "windows/posing_figure.h"
#include "windows/quest_detail.h"

namespace {

// Places count from 1, while party_ counts from 0: hence the `place - 1` in the methods below.
constexpr int helpersPlace = 5;

// There is no such fight, or not any more.
void turnAway(const std::string& reason, const std::string& view, const Value& post = {}) {
    // Said before the screen is left, so that the player learns why he ends up elsewhere.
    makeNotice(reason);
    leaveFor(view, post);
}

// The steps run in one direction: chooseHelper(), loadQuest(), showParty(), then start(), which
// leads through the checks to save() and fight(). Crusade and tutorial pass over the helper, and
// the crusade needs no quest either. What the steps gather in post_, helper_, quest_ and party_ is
// put together at the end by battlePost().
class SetParty final : public MainScreen {
public:
    SetParty() : MainScreen({.tab = "camp", .music = "party", .ground = "image/ui/bg/base.png"}) {}

    void open(const Value& post) override;
    void leave() override { lobby_.reset(); }

private:
    bool isCrusade() const { return post_.type == "crusade"; }

    void chooseHelper(bool isOnWayBack);
    void showHelpers();
    void loadQuest();
    void showParty();
    void addBackButton(std::function<void()> back);
    void leaveForMap();

    void update();
    std::optional<PartyMember> memberAt(int place) const;
    std::optional<PartyMember::Condition> conditionOf(int hero) const;
    void changePlace(int place);

    void start();
    void checkLadder(const std::string& heroes);
    void save(const std::string& heroes);
    void fight();
    Value battlePost() const;

    PartyPost post_;
    // How heroes are, by their number, as the post tells. A hero who is missing here has no known
    // condition, which is not the same as one with no health.
    std::map<int, PartyMember::Condition> conditions_;
    std::vector<Value> friends_;
    // An absent helper_ means that the player goes without one.
    Value helper_, quest_;
    // Hero numbers by place; 0 is an empty place.
    PartyPlaces party_ = {};
    Ref<Group> page_, slots_;
    HeroPopup heroPopup_{*this};
    // Holds the lobby only to keep it going; leave() lets go of it.
    std::shared_ptr<void> lobby_;
};

void SetParty::open(const Value& post) {
    post_ = PartyPost::of(post);
    conditions_.clear();
    // The keys are hero numbers written as text. A key that can't be read ends up under 0, the
    // number of an empty place.
    for (const auto& [hero, state] : post_.conditions.members())
        conditions_[int(parseNumber(hero).value_or(0))] = {state["hp"].num(0), state["energy"].num(0)};
    // The lobby takes over the screen, and none of the steps for a single player are begun.
    if (post_.type == "multi" && services.openRoomLobby) {
        lobby_ = services.openRoomLobby(*this);
        return;
    }
    friends_.clear();
    // Otherwise the helper and the quest of an earlier visit could end up in this fight.
    helper_ = quest_ = {};
    chooseHelper(false);
}

// --- the helper ------------------------------------------------------------------------------------------

void SetParty::chooseHelper(bool isOnWayBack) {
    windows()->clear();
    del(page_);
    // Where there is no helper to choose, the direction decides. Going forward leads on to the
    // quest, but the back button of the party page must lead out: without the flag it would come
    // straight back to the same party.
    if (!tutorialEndCheck() || isCrusade()) return isOnWayBack ? leaveForMap() : loadQuest();
    page_ = Group::make(listGroup);
    addBackButton([this] { leaveForMap(); });  // also while nobody answers
    // Friends are asked for once a visit. Coming back from the party shows the same list again.
    if (!friends_.empty()) return showHelpers();
    // Serves a refusal as well: an answer without a list gives no friends, and the player goes on
    // without a helper instead of being stopped.
    auto show = [=, this](const Value& reply) {
        friends_ = reply["list"].items();
        if (!friends_.empty()) return showHelpers();
        isOnWayBack ? leaveForMap() : loadQuest();
    };
    ask("friend.php", command("coopMember"), show, {.onRefusal = show});
}

void SetParty::showHelpers() {
    showHelperPage(
        *this, page_,
        {.friends = friends_,
         .onChosen =
             [this](const Value& helper) {
                 // Kept whole: memberAt() reads his looks and strength from it, and battlePost()
                 // hands it on to the fight.
                 helper_ = helper;
                 loadQuest();
             },
         .onLook = [this](const Value& helper) { heroPopup_.open(helper["mid"].whole(), helper); }});
}

// --- the party -------------------------------------------------------------------------------------------

void SetParty::loadQuest() {
    // Three sources: the crusade has all it needs in the post, a special quest is prepared by the
    // server, and a stage of the campaign comes from the master table.
    if (isCrusade()) return showParty();
    auto special = SpecialQuest::named(post_.reference.text(""));
    if (!special) {  // a stage by its number, or its record on the map
        Stage found = loadCampaingMaster(
            (post_.reference.isObject() ? post_.reference["no"] : post_.reference).whole());
        // Number 0 means that no such stage was found.
        if (!found.no) return turnAway("通信エラー", "mode_home");
        // Only the fields needed later: battlePost() reads the stage, the chapter and the map from
        // here.
        quest_ = Value::object({{"no", found.no},
                                {"stamina", found.stamina},
                                {"chapter", found.chapter},
                                {"mapno", found.mapno}});
        return showParty();
    }
    Value::Members pairs = special->pairs();
    pairs.emplace_back("mode", "solo");
    ask("ordeal.php", command("prepare", pairs),
        [this](const Value& reply) {
            // The answer itself serves as the quest, for the detail window as well as for
            // battlePost().
            quest_ = reply;
            showParty();
        },
        {.onRefusal = [](const Value& reply) {
            turnAway(messageOf(reply, "なんかいけません"), "mode_adventure", toPage(HubPage::quests));
        }});
}

void SetParty::showParty() {
    // What stood here before may be the helper page with its own back button.
    del(page_);
    page_ = Group::make(listGroup);
    if (isCrusade())
        showCrusadePreview(page_, post_.enemies, post_.node);
    else
        makeCampainDetailWindow(*this, quest_, {.simple = true, .isSpecial = post_.type == "ordeal"});
    // No way back during the tutorial. Otherwise the step before is the choice of a helper, which
    // passes itself over if there is none to choose.
    if (tutorialEndCheck()) addBackButton([this] { chooseHelper(true); });
    // update() keeps each change, so a player who goes back to choose another helper finds his
    // party as he left it.
    party_ = lastParty();
    setImage(page_, "image/ui/crusade/player_base.png", 160, 234, 0.5);
    // A group of its own, because update() clears and draws the slots again while the rest of the
    // page stays.
    slots_ = Group::make(page_);
    update();
    Push(setImage(page_, "image/ui/button/startA.png", 160, 376, 0.5), [this](PressEvent&) { start(); });
    if (!tutorialEndCheck()) addTapArrow(page_, 160, 342);
    setTouchOffRect();
}

std::optional<PartyMember::Condition> SetParty::conditionOf(int hero) const {
    auto found = conditions_.find(hero);
    return found == conditions_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<PartyMember> SetParty::memberAt(int place) const {
    // With a helper chosen, the last place is his, whatever hero party_ has there. He is given no
    // condition.
    if (place == helpersPlace && !helper_.isAbsent()) {
        const Value& worn = helper_["equipData"];
        return PartyMember{.chara = helper_["chara"].whole(),
                           .look = {.type = worn["type"].whole(),
                                    .weapon = worn["weapon"].whole(),
                                    .armor = worn["armor"].whole(),
                                    .helmet = worn["helmet"].whole()},
                           .maxhp = helper_["maxhp"].num(0),
                           .power = helper_["power"].num(0),
                           .isHelper = true};
    }
    // An empty place, or a hero who can't be found, gives number 0 and so no member.
    Hero hero = loadHerosData(party_[std::size_t(place - 1)]);
    if (!hero.no) return {};
    return PartyMember{.chara = hero.no,
                       .look = dressedAs(hero),
                       .maxhp = hero.maxhp,
                       .power = double(hero.power),
                       .condition = conditionOf(hero.no)};
}

void SetParty::update() {
    std::array<std::optional<PartyMember>, 5> members;
    double power = 0;
    for (int place = 1; place <= 5; place++) {
        auto& member = members[std::size_t(place - 1)] = memberAt(place);
        // Places that are empty, or taken by the helper, become 0 before the party is kept. That
        // way neither the kept party nor the list in start() names a hero who doesn't stand there.
        if (!member || member->isHelper) party_[std::size_t(place - 1)] = 0;
        // The helper's power counts in the sum too.
        if (member) power += member->power;
    }
    keepLastParty(party_);
    slots_->clear();
    auto word = newText(slots_, getWord("power"), 0, 144,
                        {.size = 12, .color = Color{255, 225, 110}, .outline = Outline::Kind::dark});
    auto sum = newLabel(slots_, number_format(power), 0, 143, 17);
    // Word and number are centred as a pair with a gap of 8: widths of 30 and 50 make 88, so the
    // word starts at 116 and the number ends at 204.
    double width = word->shownWidth() + 8 + sum->shownWidth();
    placeLeft(word, 160 - width / 2);
    placeRight(sum, 160 + width / 2);
    showPartySlots(Group::make(slots_), members, [this](int place) { changePlace(place); });
}

void SetParty::changePlace(int place) {
    // Going forward, not back: the chosen helper stays in helper_ until another is picked.
    if (place == helpersPlace && !helper_.isAbsent()) return chooseHelper(false);
    openHeroPicker(*this, {.party = party_,
                           .conditions = conditions_,
                           .onPick =
                               [=, this](int hero) {
                                   // A 0 would leave the place empty. update() then draws the
                                   // slots and keeps the party.
                                   party_[std::size_t(place - 1)] = hero;
                                   update();
                               },
                           .onLook = [this](const Value& hero) { heroPopup_.open(game.AID, hero); }});
}

// --- ways out --------------------------------------------------------------------------------------------

void SetParty::addBackButton(std::function<void()> back) {
    setBackButton(page_, [back = std::move(back)](PressEvent&) { back(); });
}

void SetParty::leaveForMap() {
    // Back to where this kind of fight is chosen; a type without a place of its own leads home.
    if (isCrusade())
        gm.setView("mode_crusade", toPage(CrusadePage::map));
    else if (post_.type == "ordeal")
        gm.setView("mode_adventure", toPage(HubPage::levels));
    else
        gm.setView(post_.type == "campaign" ? "mode_map" : "mode_home");
}

void SetParty::start() {
    std::vector<std::string> heroes;
    // Gaps close up: 10001 in the first place and 10003 in the third give "10001,10003". The
    // helper isn't among them, as update() has set his place to 0, so at least one hero of the
    // player's own is needed.
    for (int hero : party_)
        if (hero) heroes.push_back(std::to_string(hero));
    if (heroes.empty()) return makeNotice("最低1人は選んで下さい");
    if (!hasStaminaFor(*this, quest_)) return;
    std::string party = joined(heroes, ",");
    saveParty(post_.type, party);
    // The rest waits for the check of the equipment room. Only a crusade has to ask about the
    // ladder before it saves.
    checkEquipRoom(*this, [=, this] { isCrusade() ? checkLadder(party) : save(party); });
}

void SetParty::checkLadder(const std::string& heroes) {
    // A refusal ends the start here: the player stays on the page with his party and can try
    // again.
    ask("main_crusade.php", command("startcheck", {{"pt", heroes}}),
        [=, this](const Value&) { save(heroes); }, {.onRefusal = [](const Value& reply) {
            // Without a reason it is taken for a failed connection. With one, the server's own
            // message comes first, and "close" only chooses the words used when there is none.
            std::string reason = reply["info"].text("");
            if (reason.empty()) return makeNotice("通信エラーです");
            makeNotice(reply["messe"].text(reason == "close" ? "未開放です" : "通信エラーです"));
        }});
}

void SetParty::save(const std::string& heroes) {
    // Refused or not, the fight begins: a party that could not be saved doesn't hold the player
    // up.
    ask("party.php", "proc@save&mid@" + std::to_string(game.AID) + "&type@" + post_.type + "&data@" + heroes,
        [this](const Value&) { fight(); }, {.onRefusal = [this](const Value&) { fight(); }});
}

void SetParty::fight() { goToBattle(battlePost()); }

// Describes the fight, and with "endScene" and "endScenePost" also the screen that follows it. Its
// branches go by the type of the post, which decided in loadQuest() what quest_ holds.
Value SetParty::battlePost() const {
    Value post = Value::object({{"mode", post_.type}});
    if (!helper_.isAbsent()) post.set("mercenary", helper_);
    if (post_.type == "campaign") {
        const Value &no = quest_["no"], &chapter = quest_["chapter"], &map = quest_["mapno"];
        post.set("cid", no);
        post.set("endScene", "mode_map");
        // Chapter, map and stage go along, so that the map can open again where the player left
        // it.
        post.set("endScenePost", Value::object({{"replayMode", "mode_map"},
                                                {"replayPost", Value::object({{"replayChapterNo", chapter},
                                                                              {"replayStartMapNo", map},
                                                                              {"replayStartStageNo", no}})},
                                                {"lastChapterNo", chapter},
                                                {"lastMapNo", map}}));
    } else if (post_.type == "ordeal") {
        // quest_ is the server's answer to "prepare" here, from which the special quest writes its
        // own entries.
        SpecialQuest::of(quest_).describe(post);
        post.set("endScene", "mode_adventure");
        post.set("endScenePost", Value::object());
    } else {
        // The boss has no stage number to name, so his enemies are sent as a list. For any other
        // step the reference itself is the "cid".
        bool isBoss = post_.reference.text("") == "boss";
        post.set(isBoss ? "enemyList" : "cid", isBoss ? post_.enemies : post_.reference);
        post.set("referencePt", "crusade");
        post.set("endScene", "mode_crusade");
        post.set("endScenePost", toPage(CrusadePage::map));
    }
    return post;
}

}  // namespace

std::unique_ptr<View> makeSetParty() { return std::make_unique<SetParty>(); }
