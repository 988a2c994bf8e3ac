/*
 * Walks through the content table by table and page by page and writes a line for whatever is
 * named but can't be found: rows, items, scenes, pictures, sounds and music. The public methods of
 * Checker each take one area and set where_ to the entry at hand; the private helpers look one
 * thing up and report through fault, which puts where_ in front. scenes must run before map,
 * because it gathers the scene numbers that map events are compared with. contentFaults keeps that
 * order and adds the faults of the columns and those that the content itself has noted.
 */
#include "localserver/check.h"

#include "localserver/battles.h"
#include "localserver/columns.h"
#include "localserver/gachas.h"
#include "localserver/growth.h"
#include "localserver/masters.h"
#include "localserver/missions.h"
#include "localserver/own.h"
#include "localserver/scenes.h"
#include "localserver/sheets.h"
#include "localserver/stats.h"
#include "localserver/waves.h"

#include <sstream>

namespace localserver {

namespace {

class Checker {
public:
    Checker(const Content& content, const HasFile& hasFile) : content_(content), hasFile_(hasFile) {}

    std::vector<std::string> faults;

    void stages() {
        for (const Value& stage : content_.table("stages").rows) {
            about("stage", stage);
            needRow("nodes", stage["mapno"]);
            // Chapter and node are written in two tables, and a stage must agree with its node on
            // the chapter.
            if (content_.table("nodes")[stage["mapno"].whole()]["chapter"] != stage["chapter"])
                fault("its node lies in another chapter");
            checkFight(stage);
            if (std::string guest = stage["guest"].text(""); !guest.empty()) checkOutfit(guest);
        }
        for (const Value& treasure : content_.table("treasures").rows) {
            about("treasure", treasure);
            needRow("stages", treasure["no"]);
            needItems(treasure["items"]);
        }
        for (const Value& row : content_.table("fights").rows) {
            about("fight", row);
            checkFight(row);
        }
        for (const Value& row : content_.table("ordealStages").rows) {
            about("ordeal", row);
            checkFight(row);
            // The number of an ordeal's stage without its last digit is the ordeal: stage 1203
            // belongs to ordeal 120.
            needRow("ordeals", row["no"].whole() / 10);
            // Both sides are true when there are rules but no words, and both false when there are
            // words but no rules; either way the row is at fault.
            if ((row["rules"].whole() != 0) == row["rule"].text("").empty())
                fault("has rules without words, or words without rules");
        }
        for (const Value& quest : content_.table("ordeals").rows) {
            about("ordeal", quest);
            needItems(quest["key"]);
            if (quest["stage"].whole()) needRow("stages", quest["stage"]);
            // Only ordeals with points need an icon. It is named by the last two digits without a
            // leading zero: ordeal 107 needs icon_ev7, ordeal 120 needs icon_ev20.
            if (!quest["points"].text("").empty())
                needPicture("ui/general/icon_ev" + std::to_string(quest["no"].whole() % 100));
        }
        for (const Value& stage : content_.page("crusade")["stages"].items()) {
            // These stages are told apart by name, so where_ is set here and not through about,
            // which writes the "no" of a row.
            where_ = "crusade " + stage["name"].text("");
            for (const Value& place : stage["places"].items())
                needPicture("map/" + place.text(""));
            needPicture("map/" + stage["den"].text(""));
            // The boss's monsters and drops are checked here; the background belongs to the stage
            // around him and is looked up on the next line.
            checkFight(stage["boss"]);
            needPicture("battle_bg/" + stage["background"].text(""));
            for (const Value& item : stage["items"].items())
                needItems(item);
        }
    }

    void map() {
        for (const Value& chapter : content_.table("chapters").rows) {
            about("chapter", chapter);
            for (const std::string& screen : split(chapter["screens"].text(""), ' '))
                needPicture("map/" + screen);
            for (const char* fight : {"music", "boss"})
                needMusic(chapter[fight].text(""));
        }
        for (const Value& node : content_.table("nodes").rows) {
            about("node", node);
            needRow("chapters", node["chapter"]);
            needPicture("map/" + node["img"].text(""));
            if (std::string guide = node["charImg"].text(""); !guide.empty()) needPicture("chara_b/" + guide);
        }
        for (const Value& event : content_.table("events").rows)
            mapEvent(event);
    }

    void scenes() {
        for (const Scene& scene : allScenes(content_)) {
            where_ = "scene " + std::to_string(scene.no);
            // The number is entered even when the scene has other faults, so that an event naming
            // it isn't reported as well.
            if (!scenes_.insert(scene.no).second) fault("stands there twice");
            if (scene.steps.empty()) fault("is empty");
            if (scene.stage) needRow("stages", scene.stage);
            // Starts empty for each scene: nobody is carried over from the one before, and whoever
            // appears must be brought in again.
            std::map<std::string, std::string> present;  // who → his picture
            for (const Value& step : scene.steps.items())
                sceneStep(step, present);
        }
        where_ = "the tutorial";
        // Asked for after the loop, when all scene numbers are known.
        for (int needed : {1001, 1002, 1003, 1004, 1235})
            needScene(needed);
    }

    void heroes() {
        for (const Value& hero : content_.table("heroes").rows) {
            about("hero", hero);
            needRow("masters/heroMasters", hero["no"]);
            needItems(hero["weapon"]);
            // Having the item is not enough: the hero must also be able to wear it, or he would
            // start with a weapon that isn't his.
            if (!canWear(content_, hero["no"].whole(), hero["weapon"].whole()))
                fault("can't wear his first weapon");
            checkOutfit(hero["outfit"].text(""));
            // 0 means that no stage is tied to this hero.
            if (hero["stage"].whole()) needRow("stages", hero["stage"]);
        }
    }

    void monsters() {
        for (const Value& monster : content_.table("monsters").rows) {
            about("monster", monster);
            needRow("masters/heroMasters", monster["no"]);
            needPicture("chara_thum/" + monster["no"].text(""));
        }
    }

    void neighbours() {
        for (const Value& player : content_.table("players").rows) {
            about("player", player);
            for (const std::string& written : split(player["party"].text(""), ' '))
                checkOutfit(written);
        }
    }

    void equipment() {
        for (const Value& item : content_.table("masters/itemMasters").rows) {
            int no = item["no"].whole();
            about("item", item);
            needPicture("item/" + std::to_string(no));
            Value recipe = recipeOf(content_, no);
            for (const Value& ingredient : recipe["recipe"].items())
                needItems(ingredient["no"]);
            // Materials and goods are done here: only their picture and recipe count. What follows
            // holds for things that heroes wear.
            if (!isEquipment(no)) continue;
            // Only slot 1 needs a row of skills; the skillID leads to it.
            if (slotOf(no) == 1 && skillRow(content_, item["skillID"].whole()).isAbsent())
                fault("has no skills");
            const auto& heroes = content_.table("heroes").rows;
            if (std::none_of(heroes.begin(), heroes.end(),
                             [&](const Value& hero) { return canWear(content_, hero["no"].whole(), no); }))
                fault("nobody can wear it");
        }
        for (const Value& slots : content_.table("slots").rows) {
            where_ = "slots of kind " + slots["kinds"].text("");
            // Each row names one item for each of the six slots. It must exist, and some stage or
            // ordeal must drop it.
            for (int slot = 1; slot <= 6; slot++) {
                needItems(slots[slotName(slot) + "no"]);
                needSource(slots[slotName(slot) + "no"].whole());
            }
        }
        where_ = "evolution";
        // Dividing by 10000 leaves the kind, and kinds 1001 to 1299 count: item 10010000 gives
        // 1001 and is checked, item 10009999 gives 1000 and is not.
        for (const Value& item : content_.table("masters/itemMasters").rows)
            if (int kind = item["no"].whole() / 10000; kind > 1000 && kind < 1300)
                needSource(item["no"].whole(), {"stages"});  // players are led to no other place
    }

    void pages() {
        where_ = "appMasters.json";
        for (const auto& [screen, track] : content_.page("appMasters")["bgm"].members())
            needMusic(track.text(""));
        where_ = "start.json";
        const Value& start = content_.page("start");
        for (const Value& hero : start["heroes"].items())
            needRow("heroes", hero);
        for (const auto& [item, qty] : start["items"].members())
            needItems(item);
        where_ = "home.json";
        for (const Value& banner : content_.page("home")["banner"].items())
            needFile(banner["img"].text(""));
        where_ = "news.json";
        for (const Value& news : content_.page("news")["list"].items()) {
            if (std::string image = news["img"].text(""); !image.empty()) needFile(image);
            for (const Value& image : news["footer"].items())
                needFile(image.text(""));
        }
        where_ = "gemshop.json";
        for (const Value& pack : content_.page("gemshop")["packs"].items())
            needPicture("product/" + pack["img"].text(""));
        for (const Value& gacha : content_.page("gacha").items())
            checkGacha(gacha);
    }

    void checkGacha(const Value& gacha) {
        where_ = "gacha " + gacha["title"].text("");
        for (const Value& banner : gacha["img"].items())
            needFile(banner.text(""));
        // Begins at 1, so the first entry of the pickup is not looked up as an item. An empty
        // pickup is passed over.
        for (std::size_t i = 1; i < gacha["pickup"].size(); i++)
            needItems(gacha["pickup"][i]);
        // The rates of all pools must make exactly 100. Pools of 3, 27 and 70 pass; with 69 for
        // the last, the fault says 99. A pool without items still counts here, so it gives a fault
        // of its own but doesn't upset the sum.
        int rates = 0;
        for (const Pool& pool : poolsOf(content_, gacha)) {
            rates += pool.rate;
            if (pool.items.empty()) fault("nothing of grade " + std::to_string(pool.grade));
        }
        if (rates != 100) fault("its rates make " + std::to_string(rates));
    }

    void rewards() {
        for (const auto& [key, shop] : content_.page("shops").members()) {
            where_ = "shop " + key;
            for (const Value& product : shop["goods"].items())
                needItems(product["no"]);
        }
        for (const auto& [name, calendar] : content_.page("loginbonus").members()) {
            where_ = "login bonus " + name;
            for (const Value& day : calendar["list"].items())
                checkReward(day["type"], day["no"]);
        }
        where_ = "invite.json";
        const Value& invite = content_.page("invite");
        for (const Value& reward : {invite["welcome"], invite["thanks"], invite["mail"]["reward"]})
            checkReward(reward["t"], reward["no"]);
        // Both lists have the same shape: each row holds its reward one level down, as "t" and
        // "no".
        for (const char* kind : {"byCount", "byLevel"})
            for (const Value& row : invite[kind].items())
                checkReward(row["reward"]["t"], row["reward"]["no"]);
        where_ = "serials.json";
        for (const Value& serial : content_.page("serials").items())
            checkReward(serial["reward"]["t"], serial["reward"]["no"]);
        // Missions are told apart by key, not by number, so a key may stand in the table only
        // once.
        std::set<std::string> missions;
        for (const Value& mission : content_.table("missions").rows) {
            where_ = "mission " + mission["key"].text("");
            if (!missions.insert(mission["key"].text("")).second) fault("stands there twice");
            needPicture("mission/" + mission["img"].text(""));
            checkReward(mission["reward"], mission["item"]);
            // An empty answer means that the mission is in order.
            if (std::string wrong = faultOfMission(content_, mission); !wrong.empty()) fault(wrong);
        }
    }

private:
    // Relies on where_: a check that forgets to set it first blames the entry that was looked at
    // before.
    void fault(const std::string& what) { faults.push_back(where_ + ": " + what); }
    void about(const char* kind, const Value& row) { where_ = kind + (" " + row["no"].text("")); }

    void needRow(const char* table, const Value& no) {
        // A cell without a number is sought as -1 instead of 0, and the message shows the cell as
        // it is written.
        if (content_.table(table)[no.whole(-1)].isAbsent()) fault("no " + no.text("") + " in " + table);
    }
    void needItems(const Value& numbers) {
        // Takes a single number as well as a list such as "24010001 24010002", and reports each
        // missing item on a line of its own.
        for (int no : numbersIn(numbers.text("")))
            if (content_.item(no).isAbsent()) fault("no item " + std::to_string(no));
    }
    // Serves every table that describes a fight, as long as it uses the names "waves", "drops" and
    // "background". The parameter hides the method about in here, so the caller has to set where_.
    void checkFight(const Value& about) {
        for (const auto& wave : readWaves(about["waves"].text("")))
            for (const Enemy& enemy : wave)
                needRow("monsters", enemy.no);
        needItems(about["drops"]);
        // A crusade boss comes without a background of his own. This leaves the method, so checks
        // that concern every fight belong above it.
        if (!about.has("background")) return;
        // A fight may have several fields, divided by "|": "forest|city" needs both pictures.
        for (const std::string& field : split(about["background"].text(""), '|'))
            needPicture("battle_bg/" + field);
    }
    void checkReward(const Value& kind, const Value& item) {
        std::string name = kind.text("");
        if (std::ranges::find(rewardKinds, name) == rewardKinds.end()) fault("no reward is called " + name);
        // An item or a piece of equipment is looked up even when its number is 0. For other kinds
        // 0 means that no item goes with the reward.
        if (name == "item" || name == "equip" || item.whole()) needItems(item);
    }
    // "10003-30401-0-0"
    void checkOutfit(const std::string& written) {
        Outfit outfit = readOutfit(written);
        needRow("heroes", outfit.no);
        // A 0 is an empty place and is skipped, so of the outfit above only one piece is checked.
        for (int item : {outfit.weapon, outfit.armour, outfit.helmet})
            if (item && !canWear(content_, outfit.no, item))
                fault(std::to_string(outfit.no) + " can't wear " + std::to_string(item));
    }
    // Some fight must leave it.
    void needSource(int item, std::initializer_list<const char*> tables = {"stages", "ordealStages"}) {
        for (const char* table : tables)
            for (const Value& row : content_.table(table).rows)
                if (std::vector<int> drops = numbersIn(row["drops"].text(""));
                    std::ranges::find(drops, item) != drops.end())
                    return;
        fault("nobody leaves item " + std::to_string(item));
    }
    void needScene(int no) {
        if (!scenes_.contains(no)) fault("no scene " + std::to_string(no));
    }
    void needFile(const std::string& path) {
        if (!hasFile_(path)) fault("no file " + path);
    }
    void needPicture(const std::string& name) { needFile("image/document/" + name + ".png"); }
    void needMusic(const std::string& track) {
        // These two tracks need no file from the server. Neither do an empty name, which asks for
        // no change, and "stop".
        bool comesWithTheGame = track == "M0" || track == "M1";
        if (!track.empty() && track != "stop" && !comesWithTheGame) needFile("bgm/" + track + ".wav");
    }

    // "map 110; move 100 110; adv 1105"
    void mapEvent(const Value& event) {
        about("event", event);
        needRow("stages", event["stage"]);
        for (const std::string& step : split(event["steps"].text(""), ';')) {
            std::istringstream words(step);
            std::string kind;
            // Reading by words skips the blank that splitting at ";" leaves in front of " move 100
            // 110".
            words >> kind;
            const char* table = kind == "play" || kind == "clear"                    ? "stages"
                                : kind == "map" || kind == "move" || kind == "start" ? "nodes"
                                                                                     : nullptr;
            if (!table && kind != "adv") fault("no step is called " + kind);
            // The kind decides what every number of the step means: "move 100 110" needs the nodes
            // 100 and 110, "adv 1105" needs scene 1105. After an unknown kind the numbers are
            // sought among the scenes, so one misspelt word can give several faults.
            for (int no : numbersIn(step))
                table ? needRow(table, no) : needScene(no);
        }
    }

    void sceneStep(const Value& step, std::map<std::string, std::string>& present) {
        needMusic(step["bgm"].text(""));
        if (step.has("se")) needFile("sound/" + step["se"].text("") + ".wav");
        for (const Value& image : step["newimg"].items()) {
            std::string who = image["name"].text(""), face = image["face"].text("");
            // The picture is remembered, for later steps may name only a new face. With "anna"
            // present and the face "smile", the file is anna@smile.
            if (image.has("file")) present[who] = image["file"].text("");
            if (present.contains(who)) needPicture(present[who] + (face.empty() ? "" : "@" + face));
        }
        // Comes after the loop above, so that somebody brought in by this step may also be moved
        // or taken away by it. Entries without a name concern nobody and are passed over.
        for (const char* part : {"newimg", "pos", "transition", "del"})
            for (const Value& who : step[part].items())
                if (who.has("name") && !present.contains(who["name"].text("")))
                    fault("nobody has brought in " + who["name"].text(""));
    }

    const Content& content_;
    // Only references are kept: the content and the function must outlive the Checker.
    const HasFile& hasFile_;
    std::string where_;
    std::set<int> scenes_;
};

}  // namespace

std::vector<std::string> contentFaults(const Content& content, const HasFile& hasFile) {
    Checker checker(content, hasFile);
    checker.scenes();  // first: others name them
    checker.stages();
    checker.map();
    checker.heroes();
    checker.monsters();
    checker.neighbours();
    checker.equipment();
    checker.pages();
    checker.rewards();
    std::ranges::copy(columnFaults(content), std::back_inserter(checker.faults));
    std::ranges::copy(content.faults(), std::back_inserter(checker.faults));
    return std::move(checker.faults);
}

}  // namespace localserver
