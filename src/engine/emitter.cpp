// Makes particles fly. Parameters of their description, all numbers, a missing one counts as 0; "…Variance"
// adds up to that much to either side for each particle. Lengths are points, times seconds, angles degrees.
//
//   maxParticles                        alive at once; together with the life span this gives the rate
//   particleLifespan                    how long one lives
//   duration                            how long the emitter makes new ones; 0 or less: without end
//   head                                how long it has been running already when it is first seen
//   angle, speed                        0 flies to the right, 90 upwards
//   sourcePositionx, sourcePositiony    where they start, from the emitter; y points down
//   sourceRadius                        they start on a circle around that place, and angle 0 flies outward
//   gravityx, gravityy                  points a second, faster each second; y points down
//   drag                                of the air: 3 takes most of the speed within a second
//   radialAcceleration                  away from the emitter, negative towards it
//   tangentialAcceleration              around the emitter
//   startParticleSize, finishParticleSize
//   startColorRed … startColorAlpha, finishColorRed … finishColorAlpha     from 0 to 1
//   fadeIn                              the share of its life in which a particle comes out of nothing
//   rotationStart, rotationEnd
//   blendFuncDestination                1 adds light to what lies below, anything else covers it
//   textureFileName                     the picture, by name
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/painter.h"
#include "engine/random.h"

#include <numbers>

namespace {

constexpr double stepLength = 1.0 / 60, longestWay = 10;  // seconds

struct Range {
    double middle = 0, variance = 0;
    double any() const { return middle + variance * (2 * showRandom().share() - 1); }
};

struct Shade {
    Range red, green, blue, alpha;
    std::array<double, 4> any() const { return {red.any(), green.any(), blue.any(), alpha.any()}; }
};

struct Particle {
    double age = 0, life = 0;
    Point at, speed;
    double size = 0, lastSize = 0, turn = 0, lastTurn = 0;
    std::array<double, 4> color = {}, lastColor = {};
};

Point towards(double degrees) {
    double angle = degrees * std::numbers::pi / 180;
    return {std::cos(angle), -std::sin(angle)};
}

double between(double from, double to, double share) { return from + (to - from) * share; }

}  // namespace

struct Emitter::Particles {
    enum class State { making, paused, ending };

    State state = State::making;
    std::shared_ptr<const Picture> picture;
    double most, duration, gravityX, gravityY, drag, radial, tangential, fadeIn;
    bool additive;
    Range life, angle, speed, sourceX, sourceY, radius, size, lastSize, turn, lastTurn;
    Shade color, lastColor;

    std::vector<Particle> living;
    double outward = 0;  // where on the circle the latest one started
    double age = 0, due = 0, steppedAt = gameTime();

    explicit Particles(const Value& table) {
        auto number = [&](const std::string& name) { return table[name].num(0); };
        auto range = [&](const std::string& name) { return Range{number(name), number(name + "Variance")}; };
        auto shade = [&](const std::string& name) {
            auto part = [&](const char* which) {
                return Range{number(name + which), number(name + "Variance" + which)};
            };
            return Shade{part("Red"), part("Green"), part("Blue"), part("Alpha")};
        };
        picture = loadPicture(table["textureFileName"].text(""));
        most = std::clamp(number("maxParticles"), 0.0, 2000.0);
        duration = number("duration");
        gravityX = number("gravityx");
        gravityY = number("gravityy");
        drag = number("drag");
        radial = number("radialAcceleration");
        tangential = number("tangentialAcceleration");
        fadeIn = number("fadeIn");
        additive = number("blendFuncDestination") == 1;
        life = range("particleLifespan");
        angle = range("angle");
        speed = range("speed");
        sourceX = {number("sourcePositionx"), number("sourcePositionVariancex")};
        sourceY = {number("sourcePositiony"), number("sourcePositionVariancey")};
        radius = range("sourceRadius");
        size = range("startParticleSize");
        lastSize = range("finishParticleSize");
        turn = range("rotationStart");
        lastTurn = range("rotationEnd");
        color = shade("startColor");
        lastColor = shade("finishColor");
        steppedAt -= 1000 * number("head");
    }

    void make() {
        Particle made;
        made.life = std::max(life.any(), 0.01);
        double distance = radius.any();
        if (distance) outward += 137.5;  // the golden angle: no two close together
        Point start = towards(outward), flight = towards(outward + angle.any());
        double pace = speed.any();
        made.at = {sourceX.any() + start.x * distance, sourceY.any() + start.y * distance};
        made.speed = {flight.x * pace, flight.y * pace};
        made.size = size.any();
        made.lastSize = lastSize.any();
        made.turn = turn.any();
        made.lastTurn = lastTurn.any();
        made.color = color.any();
        made.lastColor = lastColor.any();
        living.push_back(made);
    }

    void fly(Particle& each, double seconds) const {
        each.speed.x += gravityX * seconds;
        each.speed.y += gravityY * seconds;
        if (radial || tangential) {
            double distance = std::max(std::hypot(each.at.x, each.at.y), 1e-6);
            Point away = {each.at.x / distance, each.at.y / distance};
            each.speed.x += (away.x * radial - away.y * tangential) * seconds;
            each.speed.y += (away.y * radial + away.x * tangential) * seconds;
        }
        if (drag) {
            double kept = std::exp(-drag * seconds);
            each.speed.x *= kept;
            each.speed.y *= kept;
        }
        each.at.x += each.speed.x * seconds;
        each.at.y += each.speed.y * seconds;
        each.age += seconds;
    }

    // Catches up with the game, so that particles which nobody drew meanwhile stand where they should.
    void step() {
        double left = std::min((gameTime() - std::exchange(steppedAt, gameTime())) / 1000, longestWay);
        for (; left > 0 && state != State::paused; left -= stepLength)
            advance(std::min(left, stepLength));
    }

    void advance(double seconds) {
        for (Particle& each : living)
            fly(each, seconds);
        std::erase_if(living, [](const Particle& each) { return each.age >= each.life; });
        age += seconds;
        if (duration > 0 && age > duration) state = State::ending;
        if (state != State::making) return;
        due += seconds * most / std::max(life.middle, 0.01);
        for (; due >= 1; due--)
            if (double(living.size()) < most) make();
    }

    void enter(State next) {
        step();
        state = next;
    }
};

Ref<Emitter> Emitter::make(const Ref<Group>& parent, const Value& description, double x, double y) {
    auto emitter = std::make_shared<Emitter>();
    emitter->particles_ = std::make_unique<Particles>(description);
    emitter->settle(parent, x, y);
    return emitter;
}

Emitter::~Emitter() = default;

void Emitter::start() {
    particles_->enter(Particles::State::making);
    particles_->age = 0;
}

void Emitter::pause() { particles_->enter(Particles::State::paused); }

void Emitter::stop() { particles_->enter(Particles::State::ending); }

void Emitter::setStartColor(Color color) {
    particles_->color = {{color.r / 255}, {color.g / 255}, {color.b / 255}, {color.a / 255}};
}

bool Emitter::isEmpty() const { return particles_->living.empty(); }

void Emitter::paint(Painter& painter) {
    particles_->step();
    if (!particles_->picture) return;
    for (const Particle& each : particles_->living) {
        double share = each.age / each.life;
        double half = std::max(between(each.size, each.lastSize, share), 0.0) / 2;
        double angle = between(each.turn, each.lastTurn, share) * std::numbers::pi / 180;
        double cosine = std::cos(angle) * half, sine = std::sin(angle) * half;
        Color color;
        double* parts[] = {&color.r, &color.g, &color.b, &color.a};
        for (std::size_t i = 0; i < 4; i++)
            *parts[i] = std::clamp(between(each.color[i], each.lastColor[i], share), 0.0, 1.0) * 255;
        if (share < particles_->fadeIn) color.a *= share / particles_->fadeIn;
        auto corner = [&](double x, double y) {
            return Point{each.at.x + x * cosine - y * sine, each.at.y + x * sine + y * cosine};
        };
        painter.pictureAt(*particles_->picture, {corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1)},
                          color, particles_->additive);
    }
}
