// Browser: a browser without a window, in processes of its own, which end with this object or with the game.
// Orders, news and pictures travel as JSON over one socket. Only WebPage includes this.
#pragma once

#include "engine/geometry.h"
#include "engine/png.h"
#include "engine/value.h"

#include <memory>

class Browser {
public:
    // The pictures have `scale` pixels for a point of the size.
    Browser(Point size, double scale);
    ~Browser();
    Browser(const Browser&) = delete;
    Browser& operator=(const Browser&) = delete;

    // `session` is the page that is meant; without one the order is for the browser itself.
    void tell(const std::string& method, Value what = Value::object(), const std::string& session = "");
    // What has happened since the last call. After "ended", or when there is no browser, comes nothing more.
    std::vector<Value> takeNews();
    // From now on, of that page.
    void sendPictures(const std::string& session);
    // The newest picture, if it wasn't taken yet.
    std::optional<Pixels> takePicture();

private:
    struct Line;

    std::shared_ptr<Line> line_;
    int orders_ = 0;
};
