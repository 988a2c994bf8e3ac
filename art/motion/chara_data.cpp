/*
 * Turns the motion texts, voices and pictures of a project into the JSON records of the
 * characters. makeCharaData first writes the picture sizes, then compares a print of the sources
 * with the stamp of the last run and stops there if they agree. Otherwise tables, voices and other
 * bodies go through one Output, which remembers each name written, while Faults gathers what goes
 * wrong. Only a run without faults removes stale files and leaves a new stamp.
 */
#include "art/motion/chara_data.h"

#include "art/motion/picture_size.h"
#include "art/motion/record.h"
#include "art/motion/tables.h"
#include "art/workshop.h"

#include <algorithm>
#include <fstream>
#include <mutex>

namespace fs = std::filesystem;

namespace art {

namespace {

std::string textOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    // A file that can't be opened reads as empty text, so callers need no check of their own for a
    // missing record or stamp.
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Collects records, writes those that changed and removes what nobody writes any more.
class Output {
public:
    explicit Output(fs::path folder) : folder_(std::move(folder)) {}

    void write(const std::string& name, const std::string& record) {
        fs::path file = folder_ / name;
        {
            // The lock guards only the set, so threads write their files side by side; that needs
            // a different name for each record.
            const std::lock_guard entered(door_);
            written_.insert(file);
        }
        // The name was noted before this return: an unchanged record must count as written too, or
        // removeOthers would delete it.
        if (textOf(file) == record) return;
        fs::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary) << record;
    }

    // Reads written_ without the lock, so it may run only once all writing has ended.
    void removeOthers() const {
        // Gathered first and removed afterwards, because deleting files during the walk leaves it
        // open what the iterator still finds.
        std::vector<fs::path> others;
        for (const auto& entry : fs::recursive_directory_iterator(folder_)) {
            if (entry.is_regular_file() && !written_.contains(entry.path())) others.push_back(entry.path());
        }
        for (const fs::path& file : others)
            fs::remove(file);
    }

private:
    fs::path folder_;
    std::set<fs::path> written_;
    std::mutex door_;
};

// Prints what is wrong, each with its file and line, and goes on to find more.
class Faults {
public:
    void add(const std::string& fault) {
        const std::lock_guard entered(door_);
        std::fprintf(stderr, "%s\n", fault.c_str());
        any_ = true;
    }
    void catchIn(const std::function<void()>& work) {
        try {
            work();
        } catch (const std::exception& fault) {
            add(fault.what());
        }
    }
    bool any() const { return any_; }

private:
    std::mutex door_;
    bool any_ = false;
};

// "10001/blade" lies in 10001/blade/m_data.json; the large build's own skills stand beside the common ones.
std::string fileOf(const std::string& table) {
    std::string_view large = "/large";
    if (table.ends_with(large)) return table.substr(0, table.size() - large.size()) + "/m_dataB.json";
    return table + "/m_data.json";
}

void writeTables(const MotionTables& tables, const std::vector<Picture>& pictures, Output& output,
                 Faults& faults) {
    std::set<std::string_view> paths;
    for (const Picture& picture : pictures)
        paths.insert(picture.path);
    auto isDrawn = [&](const std::string& path) { return paths.contains(path); };
    for (const auto& [id, skeleton] : tables.skeletons())
        output.write(id + "/c_data.json", skeletonRecord(skeleton));
    for (const std::string& name : tables.missing())
        faults.add("contract.txt names the table " + name + ", which nobody has written");
    std::vector<std::string> names = tables.names();
    onAllCores(names.size(), [&](std::size_t i) {
        // Caught for each table by itself, so that one bad table doesn't keep the others from
        // being compiled and their faults from being printed.
        faults.catchIn([&] { output.write(fileOf(names[i]), tables.compile(names[i], isDrawn).record()); });
    });
}

std::string threeDigits(int number) {
    std::string digits = std::to_string(number);
    // 7 becomes "007" and 1234 stays as it is; the minimum keeps the unsigned subtraction from
    // wrapping round below zero.
    return std::string(3 - std::min<std::size_t>(3, digits.size()), '0') + digits;
}

// A voice names only clips that the composer makes.
// "monsters" are all below the bosses.
std::vector<Choice> speakersOf(const std::string& names, const Skeletons& skeletons) {
    if (names != "monsters") return expandName(names);
    std::vector<Choice> monsters;
    for (const auto& [id, skeleton] : skeletons) {
        // Compared as text, which agrees with the order of numbers only while ids have five
        // digits. "20499" is in, "20500" is out.
        if (id >= "20001" && id < "20500") monsters.push_back({id, {}});
    }
    return monsters;
}

void writeVoices(const fs::path& art, const Skeletons& skeletons, Output& output) {
    std::vector<Line> lines = readPage(art / "motion/voices.txt", "//");
    for (std::size_t i = 0; i < lines.size();) {
        const Line& head = lines[i++];
        if (head.words[0] != "voice") head.fail("expected \"voice\"");
        std::size_t first = i;
        while (i < lines.size() && lines[i].isIndented)
            i++;
        for (const Choice& voice : speakersOf(head.word(1), skeletons)) {
            std::string sayings = textOf(art / "sound/voices" / (voice.name + ".voice"));
            // A third word in the head lends the clips another speaker's name, while the sayings
            // still come from the voice's own file.
            const std::string speaker =
                head.words.size() > 2 ? std::string(setting(head.words[2]).second) : voice.name;
            Json clips = Json::object();
            for (std::size_t key = first; key < i; key++) {
                Json& said = clips[lines[key].word(0)] = Json::array();
                for (std::size_t clip = 1; clip < lines[key].words.size(); clip++) {
                    std::string name = speaker + "_" + threeDigits(int(lines[key].number(clip)));
                    // The blank at the end keeps "say x_100 " from being found in "say x_1000 ".
                    if (sayings.find("say " + name + " ") == std::string::npos)
                        lines[key].fail("the voice " + voice.name + " never says " + name);
                    said.push_back(name);
                }
            }
            output.write(voice.name + "/voicefile.json", Json{{"file", clips}}.dump() + "\n");
        }
    }
}

// Bodies that a hero can change into. The motions beside them are names that nobody reads.
void writeOtherBodies(Output& output) {
    for (const char* hero : {"10006", "10008", "10009", "10011"}) {
        Json file = Json::object();
        if (std::string_view(hero) == "10011") file["change"].push_back("100111");
        for (const char* motion : {"a.skill", "skill1", "skill2", "attack"})
            file[motion] = Json::array();
        output.write(std::string(hero) + "/file.json", Json{{"file", file}}.dump() + "\n");
    }
}

// Shots and scenery lie with the bullets, the weapons, and in the folders of heroes, where body parts stand
// too.
void writePictureSizes(const Skeletons& skeletons, const fs::path& out, Output& output) {
    std::set<std::string> folders = {"bullet", "weapon"};
    for (const auto& [id, skeleton] : skeletons)
        folders.insert(skeleton.folder);
    // Part pictures may carry a number: "head2" loses its digits and counts as a part if a
    // skeleton in the same folder has a "head".
    auto isPart = [&](const std::string& folder, std::string_view picture) {
        while (!picture.empty() && std::isdigit(picture.back()))
            picture.remove_suffix(1);
        return std::ranges::any_of(skeletons, [&](const auto& entry) {
            return entry.second.folder == folder && entry.second.find(picture) >= 0;
        });
    };
    std::map<std::string, std::pair<int, int>> sizes;
    fs::path root = out / "downloads/image/document";
    for (const std::string& folder : folders) {
        if (!fs::exists(root / folder)) continue;
        for (const auto& entry : fs::directory_iterator(root / folder)) {
            std::string name = entry.path().stem().string();
            if (entry.path().extension() == ".png" && !isPart(folder, name))
                sizes["image/document/" + folder + "/" + name + ".png"] = sizeInLayout(entry.path());
        }
    }
    output.write("sizes.json", Json(sizes).dump() + "\n");
}

// Tells whether anything has changed that the data are made from: texts, pictures, or this program.
std::string printOf(const fs::path& art, const std::vector<Picture>& pictures) {
    // Sorted, for the same texts must give the same print whatever order the folders are walked
    // in.
    std::set<fs::path> files;
    for (const char* folder : {"motion", "sound/voices"}) {
        for (const auto& entry : fs::recursive_directory_iterator(art / folder)) {
            if (entry.path().extension() == ".txt" || entry.path().extension() == ".voice")
                files.insert(entry.path());
        }
    }
    std::string all;
    for (const fs::path& file : files)
        all += file.filename().string() + textOf(file);
    // Only the paths count here, not what the pictures show; their sizes are written on every run
    // anyway.
    for (const Picture& picture : pictures)
        all += picture.path;
    // A newly built program has a new time, so its data are made again even from unchanged texts.
    auto program = fs::last_write_time(fs::read_symlink("/proc/self/exe")).time_since_epoch().count();
    return fingerprint(all) + " " + std::to_string(program) + "\n";
}

}  // namespace

bool makeCharaData(const fs::path& art, const fs::path& out, const std::vector<Picture>& pictures) {
    Output output(out / "app/data/chara");
    Skeletons skeletons = readSkeletons(art / "motion/skeletons");
    writePictureSizes(skeletons, out, output);

    fs::path stamp = out / "chara.txt";
    std::string print = printOf(art, pictures);
    // The stamp alone isn't enough: if the records have been deleted, they must be made again.
    if (textOf(stamp) == print && fs::exists(out / "app/data/chara/common")) return true;
    // Gone before the work starts, so a run that fails or breaks off can't leave a stamp that
    // fits.
    fs::remove(stamp);

    Faults faults;
    faults.catchIn([&] { writeTables(MotionTables(art / "motion"), pictures, output, faults); });
    faults.catchIn([&] { writeVoices(art, skeletons, output); });
    writeOtherBodies(output);
    // A table that failed was never noted as written, so removing the others now would delete its
    // earlier record.
    if (faults.any()) return false;
    output.removeOthers();
    std::ofstream(stamp, std::ios::binary) << print;
    return true;
}

}  // namespace art
