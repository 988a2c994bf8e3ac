#include "battle/fight.h"

// Removed pictures stay in memory for half a minute of fighting: a script may still ask whether they are
// there.
constexpr std::uint64_t memoryOfPictures = 30 * fps;

void Fight::insert(StageObject& object) {
    object.serial = ++serials;
    object.depth = -std::numeric_limits<double>::infinity();
    mainGroup.insert(mainGroup.begin(), &object);
}

void Fight::remove(StageObject& object) {
    if (!object.isOnStage) return;
    object.isOnStage = false;
    std::erase(mainGroup, &object);
    if (object.objtype == StageObject::Kind::actor) return;
    auto place = std::ranges::find(pictures, &object, &std::unique_ptr<FlyingPicture>::get);
    assert(place != pictures.end());
    (*place)->removedAt = steps;
    removedPictures.push_back(std::move(*place));
    pictures.erase(place);
    std::erase_if(removedPictures,
                  [&](const auto& picture) { return picture->removedAt + memoryOfPictures < steps; });
}

namespace {

// An object stands among its equals where its owner would: a shot beside the archer.
const Actor* ownerOf(const StageObject& object) {
    if (object.objtype == StageObject::Kind::actor) return static_cast<const Actor*>(&object);
    return static_cast<const StagePicture&>(object).master;
}

bool standsInFrontOf(const StageObject& one, const StageObject& other) {
    if (one.depth != other.depth) return one.depth > other.depth;
    const Actor *owner = ownerOf(one), *otherOwner = ownerOf(other);
    if (!owner || !otherOwner) return false;
    if (owner->type != otherOwner->type) return owner->type == Side::player;
    return owner->index < otherOwner->index;
}

}  // namespace

// Nearly in order already, since nobody moves far in a step.
void Fight::sortByDepth() {
    for (std::size_t i = 1; i < mainGroup.size(); i++)
        for (std::size_t k = i; k > 0 && standsInFrontOf(*mainGroup[k], *mainGroup[k - 1]); k--)
            std::swap(mainGroup[k], mainGroup[k - 1]);
}

void Fight::rebuildSideLists() {
    auto& [players, enemies, playerShots, enemyShots] = sideLists;
    players.clear();
    enemies.clear();
    playerShots.clear();
    enemyShots.clear();
    std::vector<Actor*> faded;
    for (StageObject* object : mainGroup) {
        if (Actor* actor = asActor(object)) {
            if (actor->aliveFlag)
                (actor->type == Side::player ? players : enemies).push_back(actor);
            else if (actor->alpha <= 0)
                faded.push_back(actor);
        } else if (auto& picture = static_cast<FlyingPicture&>(*object); picture.shot) {
            assert(picture.master);
            (picture.master->type == Side::player ? playerShots : enemyShots).push_back(&picture);
        }
    }
    for (Actor* actor : faded)
        remove(*actor);
}

const std::vector<Actor*>& Fight::sideList(Side side) const {
    return side == Side::player ? sideLists.players : sideLists.enemies;
}

const std::vector<StagePicture*>& Fight::shotsOf(Side side) const {
    return side == Side::player ? sideLists.playerShots : sideLists.enemyShots;
}

// Whoever watches may look at the fighters of the last wave until he has heard of the new one.
void Fight::clearStage() {
    for (StageObject* object : mainGroup)
        object->isOnStage = false;
    mainGroup.clear();
    lastActors = std::move(actors);
    actors.clear();
    std::ranges::move(pictures, std::back_inserter(removedPictures));
    pictures.clear();
    party.clear();
    rebuildSideLists();
}
