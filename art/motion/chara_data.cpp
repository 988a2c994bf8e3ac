#include "art/motion/chara_data.h"

#include "art/motion/record.h"
#include "art/motion/tables.h"
#include "art/render.h"
#include "art/workshop.h"

#include <algorithm>
#include <fstream>
#include <mutex>

namespace fs = std::filesystem;

namespace art {

namespace {

std::string textOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Collects records, writes those that changed and removes what nobody writes any more.
class Output {
public:
    explicit Output(fs::path folder) : folder_(std::move(folder)) {}

    void write(const std::string& name, const std::string& record) {
        const fs::path file = folder_ / name;
        {
            const std::lock_guard entered(door_);
            written_.insert(file);
        }
        if (textOf(file) == record) return;
        fs::create_directories(file.parent_path());
        std::ofstream(file, std::ios::binary) << record;
    }

    void removeOthers() const {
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

// "10001/blade" lies in 10001/blade/m_data.json; the large build's own skills stand beside the common ones.
std::string fileOf(const std::string& table) {
    const std::string_view large = "/large";
    if (table.ends_with(large)) return table.substr(0, table.size() - large.size()) + "/m_dataB.json";
    return table + "/m_data.json";
}

std::string threeDigits(int number) {
    const std::string digits = std::to_string(number);
    return std::string(3 - std::min<std::size_t>(3, digits.size()), '0') + digits;
}

// A voice names only clips that the composer makes.
void writeVoices(const fs::path& art, Output& output) {
    const std::vector<Line> lines = readLines(art / "motion/voices.txt");
    for (std::size_t i = 0; i < lines.size();) {
        const Line& head = lines[i++];
        if (head.words[0] != "voice") head.fail("expected \"voice\"");
        const std::size_t first = i;
        while (i < lines.size() && lines[i].isIndented)
            ++i;
        for (const Choice& voice : expandName(head.word(1))) {
            const std::string said = textOf(art / "sound/voices" / (voice.name + ".voice"));
            const std::string speaker =
                head.words.size() > 2 ? std::string(setting(head.words[2]).second) : voice.name;
            Record record;
            record.open('{').name("file").open('{');
            for (std::size_t key = first; key < i; ++key) {
                record.name(lines[key].word(0)).open('[');
                for (std::size_t clip = 1; clip < lines[key].words.size(); ++clip) {
                    const std::string name = speaker + "_" + threeDigits(int(lines[key].number(clip)));
                    if (said.find("say " + name + " ") == std::string::npos)
                        lines[key].fail("the voice " + voice.name + " never says " + name);
                    record.text(name);
                }
                record.close(']');
            }
            output.write(voice.name + "/voicefile.json", record.close('}').close('}').done());
        }
    }
}

// Bodies that a hero can change into. The motions beside them are names that nobody reads.
void writeOtherBodies(Output& output) {
    for (const char* hero : {"10006", "10008", "10009", "10011"}) {
        Record record;
        record.open('{').name("file").open('{');
        if (std::string_view(hero) == "10011") record.name("change").open('[').text("100111").close(']');
        for (const char* motion : {"a.skill", "skill1", "skill2", "attack"})
            record.name(motion).open('[').close(']');
        output.write(std::string(hero) + "/file.json", record.close('}').close('}').done());
    }
}

// Width and height of a PNG stand at a fixed place in its head, and so does the density of a picture that is
// drawn finer than it is laid out (art/render.h).
std::pair<int, int> sizeOf(const fs::path& picture) {
    std::ifstream file(picture, std::ios::binary);
    unsigned char head[45] = {};
    file.read(reinterpret_cast<char*>(head), sizeof head);
    const auto number = [&](int at) {
        return head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3];
    };
    const bool isFine = std::string_view(reinterpret_cast<char*>(&head[37]), 4) == "pHYs";
    const int density = isFine ? number(41) / plainFineness : 1;
    return {number(16) / density, number(20) / density};
}

// Shots and scenery lie with the bullets, the weapons, and in the folders of heroes, where body parts stand
// too.
void writePictureSizes(const MotionTables& tables, const fs::path& out, Output& output) {
    std::set<std::string> folders = {"bullet", "weapon"};
    for (const auto& [id, skeleton] : tables.skeletons())
        folders.insert(skeleton.folder);
    const auto isPart = [&](const std::string& folder, std::string_view picture) {
        while (!picture.empty() && std::isdigit(picture.back()))
            picture.remove_suffix(1);
        return std::ranges::any_of(tables.skeletons(), [&](const auto& entry) {
            return entry.second.folder == folder && entry.second.find(picture) >= 0;
        });
    };
    std::map<std::string, std::pair<int, int>> sizes;
    const fs::path root = out / "downloads/image/document";
    for (const std::string& folder : folders) {
        if (!fs::exists(root / folder)) continue;
        for (const auto& entry : fs::directory_iterator(root / folder)) {
            const std::string name = entry.path().stem().string();
            if (entry.path().extension() == ".png" && !isPart(folder, name))
                sizes["image/document/" + folder + "/" + name + ".png"] = sizeOf(entry.path());
        }
    }
    Record record;
    record.open('{');
    for (const auto& [picture, size] : sizes)
        record.name(picture).open('[').number(size.first).number(size.second).close(']');
    output.write("sizes.json", record.close('}').done());
}

}  // namespace

bool makeCharaData(const fs::path& art, const fs::path& out,
                   const std::function<bool(const std::string&)>& isPicture) {
    Output output(out / "app/data/chara");
    std::mutex door;
    bool isSound = true;
    const auto report = [&](const std::exception& fault) {
        const std::lock_guard entered(door);
        std::fprintf(stderr, "%s\n", fault.what());
        isSound = false;
    };
    try {
        const MotionTables tables(art / "motion");
        for (const auto& [id, skeleton] : tables.skeletons())
            output.write(id + "/c_data.json", skeletonRecord(skeleton));
        for (const std::string& name : tables.missing())
            report(std::runtime_error("contract.txt names the table " + name + ", which nobody has written"));
        const std::vector<std::string> names = tables.names();
        onAllCores(names.size(), [&](std::size_t i) {
            try {
                output.write(fileOf(names[i]), tables.compile(names[i], isPicture).record());
            } catch (const std::exception& fault) {
                report(fault);
            }
        });
        writeVoices(art, output);
        writeOtherBodies(output);
        writePictureSizes(tables, out, output);
    } catch (const std::exception& fault) {
        report(fault);
    }
    if (isSound) output.removeOthers();
    return isSound;
}

}  // namespace art
