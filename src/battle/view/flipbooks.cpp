/*
 * Starts runs of numbered pictures and turns them by the fight's own steps. Books stay in running_
 * until they are no longer alive, so without calls of turn they stand still.
 */
#include "battle/view/flipbooks.h"

#include "shell/motions.h"

namespace {

const std::vector<std::string>& picturesOf(const std::string& prefix) {
    // Kept for the whole program, empty results too. Map entries do not move, so references handed
    // out stay valid as others join.
    static std::map<std::string, std::vector<std::string>> known;
    auto [found, isNew] = known.try_emplace(prefix);
    if (!isNew) return found->second;
    for (int number = 0;; number++) {
        std::string file = prefix + (number ? std::to_string(number) : "") + ".png";
        if (!pictureExists(file)) return found->second;
        found->second.push_back(file);
    }
}

}  // namespace

Ref<FrameAnimation> Flipbooks::play(const Ref<Group>& parent, const std::string& prefix, Style style) {
    const auto& files = picturesOf(prefix);
    if (files.empty() || !alive(parent)) return nullptr;
    auto book = newAnim(parent, files);
    book->fps = style.ticks;
    book->loop = style.loop;
    book->frame = 1;
    book->x = style.x;
    book->y = style.y;
    book->xScale = style.xScale;
    book->yScale = style.yScale;
    book->stopAtFrame(1);
    if (style.isBehind) book->toBack();
    running_.push_back(book);
    return book;
}

void Flipbooks::turn(int steps) {
    // A step may end a book, hence the check before each one; dead books are dropped after the
    // loop, not during it.
    for (const auto& book : running_)
        for (int i = 0; i < steps && alive(book); i++)
            simpleAnimationFunc(book);
    std::erase_if(running_, [](const auto& book) { return !alive(book); });
}
