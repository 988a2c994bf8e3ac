/*
 * Draws the title of a battle and, in one centred row below it, the face of each enemy with the
 * health and energy left to it. Without enemies or a step number it only puts up a notice.
 */
#include "hero/crusade_preview.h"

#include "shell/images.h"
#include "shell/words.h"
#include "ui/hero_thumb.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "windows/party_slots.h"

void showCrusadePreview(const Ref<Group>& page, const Value& enemies, const Value& node) {
    // Enemies may come as a list or as keyed members; both shapes end in one vector.
    auto parties = enemies.isList() ? enemies.items() : Value::Items();
    for (const auto& [place, enemy] : enemies.members())
        parties.push_back(enemy);
    if (parties.empty() || !node.has("no")) return makeNotice("通信エラー");
    setImage(page, "image/ui/quest/detail_base_s.png", 160, 84, 0.5);
    // Two steps share one battle number, rounded up: 3 and 4 both give 2.
    std::string battle = "BATTLE " + numberText(std::ceil(node["no"].num(0) / 2)) + "　",
                name = node["name"].text("");
    std::string foe = name.empty() ? "敵" + getWord("power") + "：" + node["power"].text("0") : "VS " + name;
    fitWords(newLabel(page, battle + foe, 160, 57, 13), 270);
    constexpr double distance = 45, size = 38, y = 86;
    for (std::size_t i = 0; i < parties.size(); i++) {
        // Centres the row on 160: three enemies stand at 115, 160 and 205.
        double x = 160 + distance * (double(i) - double(parties.size() - 1) / 2);
        auto face = makeHeroThum(page, x, y, parties[i]["no"], HeroThumbStyle::none());
        scaleToWidth(face, size);
        face->xScale *= -1;
        PartyMember::Condition left = {parties[i]["hp"].num(0), parties[i]["energy"].num(0), true};
        face->changeEffect(left.isDown() ? "" : "enemy");
        addCondition(page, x, left.isDown() ? y : y + 22, size, left, false);
    }
}
