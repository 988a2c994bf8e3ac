// Small figures for tests: characters written as short records, with plain pictures for their parts.
#pragma once

#include "engine/display.h"
#include "engine/engine.h"
#include "engine/picture.h"
#include "tests/engine/folder.h"

#include <gtest/gtest.h>

class PuppetTest : public testing::Test {
protected:
    PuppetTest() {
        for (const char* name : {"documents", "application"})
            std::filesystem::create_directories(folder / name);
        engine.emplace(
            Engine::Options{.folders = {folder / "documents", folder / "application", folder / "temporary"},
                            .headless = true});
    }

    void write(const std::string& name, const std::string& json) {
        auto file = folder / "application/data/chara" / (name + ".json");
        std::filesystem::create_directories(file.parent_path());
        writeFile(file, json);
    }
    // Below the folder of downloaded pictures, without ending.
    void draw(std::initializer_list<std::string> names) {
        for (const std::string& name : names) {
            auto file = folder / "documents/downloads/image/document" / (name + ".png");
            std::filesystem::create_directories(file.parent_path());
            writePng(file, {8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 255)});
        }
    }
    // The pictures that show in a group, from the back to the front, without folder and ending.
    static std::string shown(const Ref<Group>& group) {
        std::string names;
        for (const auto& child : group->children()) {
            if (!child->visible || child->alpha <= 0) continue;
            if (auto inner = std::dynamic_pointer_cast<Group>(child)) {
                std::string more = shown(inner);
                names += (names.empty() || more.empty() ? "" : " ") + more;
            } else if (auto image = std::dynamic_pointer_cast<Image>(child)) {
                auto name = image->file().substr(std::string_view("image/document/").size());
                names += (names.empty() ? "" : " ") + name.substr(0, name.size() - 4);
            }
        }
        return names;
    }

    // Another one for each test: what was read of characters is kept for the application's folder.
    static inline int folders = 0;
    const std::filesystem::path folder = testFolder("puppets" + std::to_string(++folders));
    std::optional<Engine> engine;
};
