/*
 * Builds a figure from an id and its equipment and keeps it moving on a screen. `newChara` settles
 * the object and then gives it an `Inside`, which is the host of the clock and owns both clock and
 * body. A repeating timer steps the clock and lets the body show the result, while the methods of
 * `CharacterObject` pass their orders on to the same two.
 */
#include "chara/new_chara.h"

#include "engine/clock.h"
#include "server/equip_type.h"
#include "server/master_rows.h"

namespace {

// Each step plays one frame, so a screen shows about 59 a second, against 30 in a fight.
constexpr double frameTime = 17;  // ms
constexpr int plainWeapon = 100;

bool isMannequin(const std::string& id) { return id.find("mannequin") != std::string::npos; }

// What a hero carries who was given nothing.
std::string usualWeapon(int hero) {
    static const std::map<int, std::string> types = {
        {0, "blade"},     {10001, "blade"}, {10002, "bow"},     {10003, "spear"},
        {10004, "blade"}, {10005, "rod"},   {10006, "knuckle"}, {10007, "knuckle"},
        {10008, "bow"},   {10009, "sword"}, {10010, "rod"},     {10011, "knuckle"}};
    auto known = types.find(hero);
    return known == types.end() ? "" : known->second;
}

// A type code overrides the weapon type given by name, for mannequins too. Mannequins then keep
// what they wear, even nothing, and numbers from `firstMonster` on get no equipment. A hero
// without equipment, or with a type code that has no name, gets his usual weapon, and armor and
// helmet are 0.
CharaEquipment equipmentOf(const std::string& id, const std::optional<CharaEquipment>& given) {
    CharaEquipment worn = given.value_or(CharaEquipment());
    if (worn.type) worn.weaponType = checkEquipTypeName(worn.type);
    if (isMannequin(id)) return worn;
    int no = Value(id).whole();
    if (no >= firstMonster) return {};
    bool isUnknownWeapon = worn.type && worn.weaponType.empty();
    if (!given || isUnknownWeapon) return {.weaponType = usualWeapon(no), .weapon = plainWeapon};
    return worn;
}

char genderOf(const std::string& id) {
    // "mannequin_f" gives 'f'.
    if (isMannequin(id)) return id.back();
    std::string gender = getHEROMASTER(Value(id).whole())["gender"].text("n");
    return gender.empty() ? 'n' : gender[0];
}

Figure figureOf(const std::string& id, const CharaEquipment& worn) {
    // The brackets keep an id from matching a part of a longer one: "[1000]" is not found in
    // "[10001]".
    bool isHisOwn = !worn.weaponType.empty() && getITEMMASTER(worn.weapon)["onlyEquip"].text("").find(
                                                    "[" + id + "]") != std::string::npos;
    return {.kind = {id, worn.weaponType, worn.weapon, isHisOwn, true},
            .armor = worn.armor,
            .helmet = worn.helmet,
            .gender = genderOf(id)};
}

}  // namespace

// The clock holds a reference to this host, so an `Inside` must stay where it was made. `object`
// is a plain pointer because the object owns the `Inside`; a `Ref` would keep both alive forever.
struct CharacterObject::Inside final : MotionHost {
    Inside(const Ref<CharacterObject>& object, const Figure& figure, std::string_view motion)
        : object(object.get()), clock(*this, motionsOf(figure.kind)), body(object, figure) {
        clock.begin(motion);
        body.show(clock, 0);
        timer = every(frameTime, object, [this] { step(); });
    }

    void beginBlend(MotionClock&, std::uint32_t start) override {
        after(blendTime, object->shared_from_this(), [this, start] {
            clock.endBlend(start);
            // Shows the end of the blend at once instead of with the next step.
            body.show(clock, 0);
        });
    }

    void step() {
        // Looked up before the clock moves: a frame of 1 or less afterwards means a new round only
        // if the motion was past its blend. A loop going from 30 to 1 counts, a blend going on
        // doesn't.
        bool isPlaying = clock.frame() >= 1;
        clock.playFrame();
        body.show(clock, frameTime);
        bool beginsAnew = isPlaying && clock.frame() <= 1;
        // `next` is emptied as it is used, so it follows only once.
        if (beginsAnew && !next.empty()) clock.restart(std::exchange(next, {}));
    }

    CharacterObject* object;
    MotionClock clock;
    CharacterBody body;
    std::string next;
    TimerId timer = 0;
};

// Defined here because `Inside` is incomplete in the header, and the `unique_ptr` needs the whole
// type to delete it.
CharacterObject::~CharacterObject() = default;

void CharacterObject::changeAnim(std::string_view name, std::string_view next) {
    // Asked before `change`, which may alter the name. If the motion plays already, `next` is
    // ignored.
    bool plays = inside_->clock.name() == name;
    inside_->clock.change(name);
    if (!plays && !next.empty()) inside_->next = next;
}

void CharacterObject::setNextAnim(std::string_view name) { inside_->next = name; }

int CharacterObject::getMaxFrame() const {
    const Motion* motion = inside_->clock.motion();
    return motion ? motion->lastFrame : 0;
}

void CharacterObject::setFrame(int frame) {
    // With 30 frames, 0 leads to 30 and -5 to 25.
    inside_->clock.setFrame(frame > 0 ? frame : getMaxFrame() + frame);
}

void CharacterObject::loopToEnd() {
    MotionClock& clock = inside_->clock;
    // Without its timer the figure stays on the frame reached below.
    cancel(inside_->timer);
    if (clock.frame() < 1) clock.setFrame(1);
    // The lower bound ends the loop if the clock falls back into a blend on the way.
    for (int last = getMaxFrame(); clock.frame() >= 1 && clock.frame() < last;)
        clock.playFrame();
    inside_->body.show(clock, 0);
}

void CharacterObject::changeEffect(const Filter& filter) { inside_->body.setFilter(filter); }

void CharacterObject::resetEffect() { inside_->body.setFilter(std::nullopt); }

CharacterBody& CharacterObject::motion() { return inside_->body; }

Ref<CharacterObject> newChara(const Ref<Group>& parent, std::string_view who, std::string_view motion,
                              const std::optional<CharaEquipment>& equipment) {
    // "10001-2010001" becomes "10001"; the helmet behind the dash isn't used here.
    std::string id(who.substr(0, who.find('-')));
    auto object = std::make_shared<CharacterObject>();
    object->settle(parent, 0, 0);
    object->xScale = object->yScale = 0.5;
    object->inside_ =
        std::make_unique<CharacterObject::Inside>(object, figureOf(id, equipmentOf(id, equipment)), motion);
    return object;
}
