/*
 * Draws the five places of a party and reports which one is pressed; it keeps no state of its own.
 * Three groups made in order set the layers: frames, then figures, then words and buttons,
 * whatever the order in which the places are filled.
 */
#include "windows/party_slots.h"

#include "shell/images.h"
#include "shell/words.h"
#include "ui/label.h"
#include "ui/push.h"
#include "windows/posing_figure.h"

namespace {

// The height at which the figures stand; the condition of a standing hero is placed 13 above it.
constexpr double ground = 274;

}  // namespace

void addPartyFigure(const Ref<Group>& parent, double x, const PartyMember& member) {
    auto figure = newChara(parent, std::to_string(member.chara), "idle", member.look);
    figure->x = x;
    figure->y = ground;
    figure->xScale = figure->yScale = 0.95;
    // A member without a condition counts as standing. One who is down is raised by 8, to 266,
    // laid flat and darkened.
    if (!member.condition || !member.condition->isDown()) return;
    figure->y -= 8;
    layDown(figure);
    figure->changeEffect(Filter::exposure(-1.2));
}

// Both lines are held to a width of 56, so that large numbers stay within their place.
void addPartyStrength(const Ref<Group>& parent, double x, const PartyMember& member) {
    fitWidth(newText(parent, "HP " + number_format(member.maxhp), x, 283, {.size = 8.5, .color = white}), 56);
    fitWidth(newText(parent, getWord("power") + " " + number_format(member.power), x, 294,
                     {.size = 8.5, .color = Color{255, 230, 120}}),
             56);
}

void showPartySlots(const Ref<Group>& parent, const std::array<std::optional<PartyMember>, 5>& party,
                    std::function<void(int place)> onChange) {
    auto frames = Group::make(parent), figures = Group::make(parent), words = Group::make(parent);
    // From the last place, so that the first one's figure stands before its neighbours.
    for (int place = 5; place >= 1; place--) {
        // Places count from 1 and the array from 0: place 5 is `party[4]`. `onChange` gets the
        // number counted from 1.
        const auto& member = party[std::size_t(place - 1)];
        double x = PartyPlace::x(place);
        const char* frame = !member ? "frame1" : member->isHelper ? "frame_friend" : "frame";
        setImage(frames, "image/ui/setparty/" + std::string(frame) + ".png", x, PartyPlace::middleY, 0.5);
        setImage(words, "image/ui/setparty/string/" + std::to_string(place) + ".png", x - 22, 168, 0.5);
        if (member) {
            addPartyFigure(figures, x, *member);
            addPartyStrength(words, x, *member);
            // Over his feet, so that his face stays free.
            if (member->condition)
                addCondition(words, x, member->condition->isDown() ? 186 : ground - 13, 46,
                             *member->condition, true);
        }
        // Empty places and helpers have a button too, and `onChange` is called for them alike; the
        // caller has to tell them apart.
        const char* button = !member ? "charaselectA" : member->isHelper ? "suketto" : "charaselectB";
        // The whole area of the place takes the press, not just the button's picture.
        pushAround(
            setImage(words, "image/ui/button/" + std::string(button) + ".png", x, PartyPlace::buttonY, 0.5),
            PartyPlace::area(place), [=](PressEvent&) { onChange(place); });
    }
}
