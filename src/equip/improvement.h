// Improves the material in one slot of a piece: other materials are fed to it for gold, or gems take it to
// its top level at once.
#pragma once

#include "equip/growth_window.h"
#include "equip/improvement_sheet.h"
#include "server/loaders.h"
#include "ui/row_list.h"

#include <map>
#include <set>

class GeneralButton;

class Improvement : GrowthWindow {
public:
    explicit Improvement(MainScreen& screen) : GrowthWindow(screen) {}

    // Slot 0 lets the player choose. `check` is what the server says about the piece's evolution.
    void open(int equip, int slot, const Value& check, std::function<void(bool hasChanged)> onClose);

private:
    enum class Tab { all, elixirs, materials };
    struct Price {
        double gold = 0, gems = 0;
        int levels = 0;
    };

    void chooseSlot(int slot, bool animate, const std::string& message = "");
    void build(bool animate);
    void addPiece(const Ref<Group>& window);
    void addSlot(const Ref<Group>& window, int slot);
    void pressSlot(int slot);
    void addSheet(const Ref<Group>& window);
    void addFood();
    void fillFood();
    void addFoodRow(const Ref<Group>& row, const OwnedItem& item);
    void feed(const OwnedItem& item, int change);
    void showProgress(bool tellsLevelUp);
    void showGains(int levels);
    void pressImprove();
    void pressMaximum();
    void confirm(const Price& price);
    void showQuestion(const Price& price, const Equip& after);
    void improve(const Price& price, const Ref<Group>& question);
    void tellDone(const Price& price);
    void tellRefusal(const Value& reply);

    bool isStat(const std::string& key) const;
    double units() const;
    double fedExp() const;
    std::string request(const Price& price, bool isPreview) const;
    int grade(int slot) const;

    Value check_;
    Equip piece_;
    int slot_ = 0;
    std::optional<ImprovementSheet> sheet_;
    std::map<int, int> fed_;  // units by item, also those that went back to 0
    Tab tab_ = Tab::elixirs;
    int shownLevels_ = 0;
    bool isEntering_ = false;

    Ref<Group> gaugeHolder_, pips_, gains_, foodPart_;
    Ref<RowList> food_;
    Ref<Text> cost_;
    Ref<GeneralButton> improveButton_;
};
