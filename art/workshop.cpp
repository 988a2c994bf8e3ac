/*
 * Brings the output folder up to date with the catalogue. Worker threads fill in the template of
 * each picture and take a fingerprint of the text, and make writes the file only when the ledger
 * of the last run holds another print or the file is gone. The threads only read the catalogue and
 * the ledger; the new prints and the counters are changed under one lock. When all threads have
 * ended, files without a new print are removed and the new ledger is written for the next run to
 * compare with.
 */
#include "art/workshop.h"

#include "art/lettering.h"
#include "art/render.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <fstream>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace fs = std::filesystem;

namespace art {

namespace {

// Built when a thread first asks and kept until it ends, so threads need no lock for it and one
// thread uses it for many pictures.
Lettering& letteringOfThisThread() {
    thread_local Lettering lettering;
    return lettering;
}

// Descriptions that the game reads as text are done when their template is filled in.
void make(const std::string& drawing, const fs::path& file, int density) {
    if (file.extension() == ".png") return renderPicture(drawing, file, density);
    fs::create_directories(file.parent_path());
    std::ofstream(file) << drawing;
}

// The fingerprints of the pictures that stand in the output folder, one a line with its path.
class Ledger {
public:
    // If the file is missing or names another renderer, known_ stays empty and every picture
    // counts as new.
    explicit Ledger(fs::path file) : file_(std::move(file)) {
        std::ifstream lines(file_);
        std::string drawnWith;
        // Another renderer may draw the same text in another way.
        if (!(lines >> drawnWith) || drawnWith != RENDERER_VERSION) return;
        // The print ends at the first space and the path is the rest of the line, so paths may
        // contain spaces.
        for (std::string print, path; lines >> print && std::getline(lines >> std::ws, path);)
            known_[path] = print;
    }

    bool has(const std::string& path, const std::string& print) const {
        auto found = known_.find(path);
        return found != known_.end() && found->second == print;
    }

    const std::unordered_map<std::string, std::string>& known() const { return known_; }

    // The prints come sorted by path, so the order of lines does not depend on which thread
    // finished first.
    void write(const std::map<std::string, std::string>& prints) const {
        fs::create_directories(file_.parent_path());
        std::ofstream lines(file_);
        lines << RENDERER_VERSION << "\n";
        for (const auto& [path, print] : prints)
            lines << print << " " << path << "\n";
    }

private:
    fs::path file_;
    std::unordered_map<std::string, std::string> known_;
};

}  // namespace

// FNV-1a, 64 bits.
std::string fingerprint(const std::string& text) {
    std::uint64_t hash = 14695981039346656037u;
    // The bytes must be unsigned: a negative char would be widened with ones and change the upper
    // bits as well. The product wraps at 64 bits, as the method wants.
    for (unsigned char byte : text)
        hash = (hash ^ byte) * 1099511628211u;
    // Room for sixteen digits and the closing zero; leading zeros are kept, so the length is
    // always the same.
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016llx", static_cast<unsigned long long>(hash));
    return digits;
}

fs::path placeOf(const fs::path& out, const std::string& path) {
    bool isDownloaded = path.find("image/document/") != std::string::npos;
    return out / (isDownloaded ? "downloads" : "app") / path;
}

void onAllCores(std::size_t count, const std::function<void(std::size_t)>& work) {
    // Each worker takes the next free index, so one slow picture does not hold up a fixed share of
    // others.
    std::atomic<std::size_t> next = 0;
    // The threads are joined when this vector is destroyed, so all work is done on return. Work
    // must not throw, since an exception that leaves a thread ends the program.
    std::vector<std::jthread> workers;
    for (unsigned core = 0; core < std::max(1u, std::thread::hardware_concurrency()); core++) {
        workers.emplace_back([&] {
            for (std::size_t i; (i = next++) < count;)
                work(i);
        });
    }
}

Workshop::Workshop(const fs::path& art, const fs::path& out)
    : out_(out),
      studio_(art / "templates"),
      pictures_(readCatalogue(art / "pictures", fs::absolute(art).parent_path())) {}

std::string Workshop::source(const Picture& picture) const {
    // How dense a picture is does not concern its template.
    for (const std::string& setting : picture.settings)
        if (setting != "density") studio_.expectValue(picture.templateName, setting);
    return studio_.draw(picture.templateName, picture.parameters, letteringOfThisThread());
}

bool Workshop::drawAll() {
    Ledger ledger(out_ / "pictures.txt");
    std::map<std::string, std::string> prints;
    std::mutex door;
    int drawn = 0, faults = 0;
    onAllCores(pictures_.size(), [&](std::size_t i) {
        const Picture& picture = pictures_[i];
        try {
            auto wanted = picture.parameters.find("density");
            int density = wanted == picture.parameters.end() ? 1 : std::stoi(wanted->second);
            std::string svg = source(picture), print = fingerprint(svg);
            // The density is not part of the SVG text, so without this a change from 1 to 2 would
            // go unnoticed.
            if (density != 1) print += "x" + std::to_string(density);
            fs::path file = placeOf(out_, picture.path);
            bool isNew = !ledger.has(picture.path, print) || !fs::exists(file);
            if (isNew) make(svg, file, density);
            // Locked only after the drawing, which is the long part and runs side by side.
            std::lock_guard entered(door);
            prints[picture.path] = print;
            drawn += isNew;
        } catch (const std::exception& fault) {
            // A fault costs only its own picture. Without a print it is tried again in the next
            // run.
            std::lock_guard entered(door);
            std::fprintf(stderr, "%s: %s: %s\n", picture.origin.c_str(), picture.path.c_str(), fault.what());
            faults++;
        }
    });
    // Known paths without a new print were dropped from the catalogue or failed this time.
    for (const auto& [path, print] : ledger.known()) {
        if (!prints.contains(path)) fs::remove(placeOf(out_, path));
    }
    ledger.write(prints);
    if (drawn > 0) std::printf("%d of %zu pictures drawn\n", drawn, pictures_.size());
    return faults == 0;
}

}  // namespace art
