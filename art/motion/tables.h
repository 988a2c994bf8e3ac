// The tables of motions that the game loads: one for each hero with each kind of weapon, for each monster and
// boss. They are written in heroes/ and beasts/, with the help of what stands in shared/; contract.txt says
// what each must hold.
#pragma once

#include "art/motion/motion.h"

#include <functional>

namespace art {

struct Table {
    std::string name;  // "10003/blade", "common/bow", "20031"
    const Skeleton* skeleton = nullptr;
    std::vector<Motion> motions;
    // Motions of one key in a table of weapons: the game reads over them, and keeps what it has.
    std::vector<Motion> placeholders = {};
    const Skeleton* standsIn = nullptr;  // whose body they show

    const Motion* find(std::string_view motion) const;
    std::string record() const;
};

class MotionTables {
public:
    // folder: art/motion
    explicit MotionTables(const std::filesystem::path& folder);

    // Whether a picture exists, "image/document/01_Lento/Head2.png": faults name those that a motion lacks.
    using HasPicture = std::function<bool(const std::string&)>;

    std::vector<std::string> names() const;
    bool has(std::string_view name) const { return texts_.find(name) != texts_.end(); }
    // Throws where a table doesn't hold what it must.
    Table compile(std::string_view name, const HasPicture& hasPicture = {}) const;
    // Tables that the contract asks for and that nobody has written yet.
    std::vector<std::string> missing() const;
    const Skeletons& skeletons() const { return skeletons_; }

private:
    struct Text {
        Line line;
        std::string file;    // of a species; contract.txt may name it in place of each of its tables
        std::string figure;  // whose skeleton the poses are fitted to
        std::string secondWeapon = {};  // the part that shows it
        std::string otherBody = {};     // that the figure changes into with this weapon
        bool isOwnOnly = false;         // leaves out the motions of the weapon's file
        std::vector<Line> shared, own;
    };

    void readTables(const std::filesystem::path& file);
    void readContract(const std::filesystem::path& file);
    std::vector<Line> sharedLines(const Line& line, const std::string& name) const;
    void addPlaceholders(Table& table, const Text& text) const;
    void check(const Table& table, const Text& text, const HasPicture& hasPicture) const;

    std::filesystem::path folder_;
    Skeletons skeletons_;
    std::map<std::string, Text, std::less<>> texts_;
    // Each motion with the numbers that its script strikes by.
    std::map<std::string, std::vector<std::pair<std::string, std::vector<double>>>, std::less<>> contract_;
};

// "20401" is a blade: the type's number stands before the last four digits.
std::string weaponTypeOf(std::string_view word);

}  // namespace art
