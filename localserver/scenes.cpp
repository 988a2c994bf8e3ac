/*
 * Turns the written scenes into the steps that a client plays. A Writer reads line by line:
 * directions gather in one open step, and a line of text closes it and adds it to the latest
 * scene. Beside the step it remembers who stands on which side, which decides sizes, places and
 * light. A line that it cannot use is reported with file and number, and reading goes on.
 */
#include "localserver/scenes.h"

#include "engine/files.h"
#include "localserver/form.h"

#include <algorithm>
#include <map>
#include <sstream>

namespace localserver {

namespace {

const std::vector<std::string> faces = {"emi", "wara", "kana", "oko", "hana"},
                               movements = {"jump", "shake", "turn", "off", "on"},
                               sides = {"left", "middle", "right"};

// A grey shade, or a deeper one, would make faces look ill.
const Value inLight = Value::list({255, 255, 255, 255}), inShade = Value::list({210, 193, 184, 255});

// Of a speaker's row in speakers.csv. Everybody ends behind the message window; three share the stage by
// standing farther off and farther apart.
Value placeOf(const Value& speaker, const std::string& side, bool areThree) {
    // Two stand at x 78 and 244, three at 57, 160 and 265.
    double aside = areThree ? 104 : 83;
    double x = side == "left" ? 161 - aside : side == "right" ? 161 + aside : 160;
    double scale = speaker["scale"].num(1), middle = speaker["middle"].num(0);
    if (areThree) {
        double nearScale = scale;
        scale *= 0.77;
        // Moves the smaller picture so that its lower edge stays where it was. With scale 1 and
        // halfHeight 200, the middle shifts by 200 * 0.23 = 46 and the half height shrinks from
        // 200 to 154, which again makes 200.
        middle += speaker["halfHeight"].num(0) * (nearScale - scale);
    }
    bool looksLeft = speaker["looks"].text("") == "left";
    // Turns everybody towards the others: on the right one has to look left, elsewhere right. A
    // picture that looks left is therefore mirrored on the left and in the middle, but not on the
    // right.
    bool isMirrored = (side == "right") != looksLeft;
    return Value::object(
        {{"x", x}, {"y", middle}, {"xScale", isMirrored ? -scale : scale}, {"yScale", scale}});
}

// Holds the state of one file while it is read. It keeps a reference to the content, which has to
// outlive it.
class Writer {
public:
    Writer(const Content& content, std::string file) : content_(content), file_(std::move(file)) {}

    std::vector<Scene> scenes;

    void read(const std::string& line) {
        // Empty lines count too, so that faults name the line as an editor shows it.
        number_++;
        // Only the first colon divides. "emi shake: Well: no" gives the words emi and shake and
        // the text " Well: no"; with nothing before the colon, nobody is the speaker.
        std::size_t colon = line.find(':');
        std::istringstream words(line.substr(0, colon));
        std::vector<std::string> parts;
        for (std::string word; words >> word;)
            parts.push_back(word);
        if (colon != std::string::npos)
            say(parts, line.substr(colon + 1));
        else if (parts.empty())
            return;
        else if (parts.size() < 2 && parts[0] != "flash")
            fault("a word is missing: " + line);
        else
            direct(parts, line);
    }

private:
    void direct(const std::vector<std::string>& parts, const std::string& line) {
        // The order of the cases matters: the check for a missing scene stands before everything
        // that touches scenes.back(). An order with wrong words, such as "enter emi top", fails
        // its own condition and ends in the last fault.
        const std::string& order = parts[0];
        if (order == "scene") {
            scenes.push_back({.no = std::max(0, wholeNumber(parts[1]))});
            // A new scene starts with an empty stage; directions that no text has closed are
            // dropped.
            step_ = Value::object();
            sides_.clear();
        } else if (scenes.empty()) {
            fault("no scene has begun: " + line);
        } else if (order == "at" && parts.size() == 3 && std::ranges::count(sceneMoments, parts[2])) {
            scenes.back().stage = std::max(0, wholeNumber(parts[1]));
            scenes.back().moment = parts[2];
        } else if (order == "background") {
            setBackground(parts[1]);
        } else if (order == "music") {
            // Music and sound have one place each in a step, so a second one replaces the first,
            // while pictures and transitions add up.
            step_.set("bgm", parts[1]);
        } else if (order == "sound") {
            step_.set("se", parts[1]);
        } else if (order == "enter" && parts.size() >= 3 && std::ranges::count(sides, parts[2])) {
            enter(parts[1], parts[2], parts.size() > 3 ? parts[3] : "");
        } else if (order == "face" && parts.size() == 3) {
            step_.member("newimg").push(Value::object({{"name", parts[1]}, {"face", parts[2]}}));
        } else if (order == "leave") {
            step_.member("del").push(Value::object({{"name", parts[1]}}));
            // Who has left gets no more light and is not moved when others come.
            sides_.erase(parts[1]);
        } else if (order == "flash") {
            step_.member("transition").push(Value::object({{"macro", "flash"}}));
        } else {
            fault("nobody knows what this means: " + line);
        }
    }

    // The first one fades in over the screen from which the story is told, a later one slowly over the place
    // before it and whoever still stands there.
    void setBackground(const std::string& file) {
        // Until a text closes the first step, a background counts as the first and is called "bg".
        // Later ones go by their file's name, so that they are pictures of their own and can fade
        // in over the old one.
        bool isFirst = scenes.back().steps.empty();
        std::string name = isFirst ? "bg" : file;
        Value place = Value::object({{"x", 160}, {"y", 240}, {"alpha", 0}});
        step_.member("newimg").push(
            Value::object({{"name", name}, {"file", "battle_bg/" + file}, {"params", place}}));
        step_.member("transition")
            .push(Value::object(
                {{"name", name}, {"params", Value::object({{"alpha", 1}, {"time", isFirst ? 300 : 1200}})}}));
    }

    void enter(const std::string& who, const std::string& side, const std::string& face) {
        if (speaker(who).isAbsent()) fault("speakers.csv has nobody called " + who);
        // Asked before and after the newcomer is entered, because the others have to move only
        // when the stage changes from wide to narrow.
        bool wereThree = areThree();
        sides_[who] = side;
        if (areThree() && !wereThree) makeRoomFor(who);
        // Only now, since his own size depends on the stage with him on it. He starts invisible
        // and fades in within 300 ms.
        Value place = placeOf(speaker(who), side, areThree());
        place.set("alpha", 0);
        Value picture = Value::object({{"name", who}, {"file", "chara_b/" + who}, {"params", place}});
        if (!face.empty()) picture.set("face", face);
        step_.member("newimg").push(std::move(picture));
        step_.member("transition")
            .push(Value::object({{"name", who}, {"params", Value::object({{"alpha", 1}, {"time", 300}})}}));
    }

    // Whoever stands in the middle leaves too little room at the sides for one who is near.
    bool areThree() const {
        // Two are enough if one of them is in the middle: somebody alone there shrinks as soon as
        // a second one enters at the side.
        return sides_.size() > 1 &&
               std::ranges::any_of(sides_, [](const auto& each) { return each.second == "middle"; });
    }

    void makeRoomFor(const std::string& newcomer) {
        for (const auto& [who, side] : sides_) {
            // The newcomer gets his place with his picture. The others glide to theirs in the same
            // 300 ms in which he appears, from x 78 to 57 on the left, for example.
            if (who == newcomer) continue;
            Value place = placeOf(speaker(who), side, true);
            place.set("time", 300);
            step_.member("transition").push(Value::object({{"name", who}, {"params", place}}));
        }
    }

    // A line of text ends the step; the words before the colon are the speaker, a face and a movement.
    void say(const std::vector<std::string>& parts, std::string text) {
        if (scenes.empty()) return;
        // The first word is the speaker. A word that is neither face nor movement is reported and
        // skipped, and the text is still shown.
        for (std::size_t i = 1; i < parts.size(); i++) {
            bool isFace = std::ranges::count(faces, parts[i]);
            if (!isFace && !std::ranges::count(movements, parts[i])) {
                fault("no face or movement is called " + parts[i]);
                continue;
            }
            Value change = Value::object({{"name", parts[0]}});
            change.set(isFace ? "face" : "macro", parts[i]);
            step_.member(isFace ? "newimg" : "transition").push(std::move(change));
        }
        if (!parts.empty()) step_.member("pos").push(Value::object({{"name", parts[0]}}));
        showWhoSpeaks(parts.empty() ? "" : parts[0]);
        // With nothing but spaces, the search yields npos and the whole text is erased.
        text.erase(0, text.find_first_not_of(' '));
        replaceAll(text, "|", "￥ｎ");
        replaceAll(text, "{name}", "mastersname");
        step_.set("text", text);
        // Hands over the finished step and leaves an empty one for the next lines. Who stands
        // where stays as it is.
        scenes.back().steps.push(std::exchange(step_, Value::object()));
    }

    // A picture that is replaced comes in full light, so each step tells it of everybody anew.
    void showWhoSpeaks(const std::string& speaking) {
        for (const auto& [who, side] : sides_) {
            // If emi speaks and wara listens, wara turns dark only if her row sets dims. When
            // nobody is named as the speaker, all stay in the light.
            bool listens = !speaking.empty() && who != speaking && speaker(who)["dims"].whole();
            step_.member("color").push(
                Value::object({{"name", who}, {"params", listens ? inShade : inLight}}));
        }
    }

    // Only reports; the caller decides whether to go on.
    void fault(const std::string& what) const {
        content_.fault(file_ + ":" + std::to_string(number_) + ": " + what);
    }

    // Heroes, who go by their numbers, are all drawn alike.
    Value speaker(const std::string& who) const {
        // The cast is needed because isdigit is undefined for negative values, which bytes outside
        // ASCII can have as plain char. "12" looks up the row "hero", "emi" her own.
        bool isHero = std::isdigit(static_cast<unsigned char>(who[0]));
        const auto& speakers = content_.table("speakers").rows;
        auto row = std::ranges::find_if(
            speakers, [&](const Value& each) { return each["who"].text("") == (isHero ? "hero" : who); });
        return row == speakers.end() ? Value() : *row;
    }

    const Content& content_;
    const std::string file_;
    int number_ = 0;  // of the line
    Value step_ = Value::object();
    std::map<std::string, std::string> sides_;  // of everybody who is there
};

}  // namespace

std::vector<Scene> allScenes(const Content& content) {
    // A set, because a directory is listed in no certain order; sorted by path, the scenes come
    // out the same everywhere.
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(content.folder() / "scenes"))
        if (entry.path().extension() == ".txt") files.insert(entry.path());
    std::vector<Scene> scenes;
    for (const auto& file : files)
        for (Scene& scene : readScenes(content, readFile(file).value_or(""), file.filename()))
            scenes.push_back(std::move(scene));
    return scenes;
}

std::vector<Scene> readScenes(const Content& content, std::string_view text, const std::string& file) {
    Writer writer(content, file);
    for (const std::string& line : split(text, '\n'))
        writer.read(line);
    // Moved explicitly, since a member of a local object would otherwise be copied.
    return std::move(writer.scenes);
}

}  // namespace localserver
