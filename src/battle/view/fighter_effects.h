// FighterEffects: what flashes up around a fighter who is struck, healed or felled.
#pragma once

#include "battle/battle_watcher.h"
#include "battle/view/battle_time.h"
#include "battle/view/figure_view.h"

class FighterEffects {
public:
    // Words float in a layer of their own, everything else belongs to the figure.
    FighterEffects(const Ref<Group>& words, Flipbooks& flipbooks, BattleTime& time);

    void showShock(const FigureView& view);
    // A special that arrives from afar.
    void showGreatSpark(const FigureView& view);
    void showElement(const BattleWatcher::Hit& hit, const FigureView& view);
    void show(const FigureView& view, EffectKind kind);
    void burst(const FigureView& view);
    // Where his numbers rise: "miss" or "dodge".
    void floatWord(const FigureView& view, const std::string& picture);

private:
    const Ref<Group> words_;
    Flipbooks& flipbooks_;
    BattleTime& time_;
};
