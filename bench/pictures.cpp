// Many pictures that move and turn.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/display.h"
#include "engine/picture.h"
#include "engine/random.h"

namespace {

void makePictures() {
    std::filesystem::create_directories(scratchFolder());
    for (int i = 0; i < 100; i++) {
        Pixels pixels{64, 64};
        for (int place = 0; place < 64 * 64; place++)
            for (int part : {i * 2, place % 256, 255 - i, 255})
                pixels.bytes.push_back(std::uint8_t(part));
        writePng(scratchFolder() / (std::to_string(i) + ".png"), pixels);
    }
}

Engine::Options withPictures() {
    return {.folders = {scratchFolder(), scratchFolder(), scratchFolder()}, .headless = true};
}

std::vector<Ref<Image>> fillStage(int count) {
    std::vector<Ref<Image>> images;
    // A fixed seed puts the pictures in the same places on each run, so that figures can be
    // compared.
    Random random(1);
    // Image 100 shows 0.png again. With 5000 images each file is used 50 times, and never by two
    // neighbours in the list.
    for (int i = 0; i < count; i++) {
        auto image = Image::make(stage(), std::to_string(i % 100) + ".png", random.between(0, 320),
                                 random.between(0, 480));
        image->xScale = image->yScale = 0.125;  // a quarter of its pixels on a window of 640 x 960
        images.push_back(image);
    }
    return images;
}

void measure(int count) {
    Engine engine(withPictures());
    auto images = fillStage(count);
    int frame = 0;
    printFrames("pictures-" + std::to_string(count), engine, [&] {
        // Frames 0 to 29 give -0.5 and frames 30 to 59 give 0.5, so a picture goes 15 units one
        // way and then back, while its neighbour in the list does the opposite.
        double step = frame++ / 30 % 2 ? 0.5 : -0.5;  // to and fro, so that all stay on the screen
        for (std::size_t i = 0; i < images.size(); i++) {
            images[i]->x += i % 2 ? step : -step;
            images[i]->rotation += 3;
        }
    });
    print("draw-calls-" + std::to_string(count), engine.drawCalls(), "calls");
}

}  // namespace

void pictures() {
    makePictures();
    measure(500);
    measure(5000);
}

void showAFrame() {
    // The scratch folder is named after the process, so this process must write its pictures
    // itself.
    makePictures();
    Engine engine(withPictures());
    fillStage(100);
    engine.wholeFrame();
}
