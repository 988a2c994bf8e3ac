// WebPage: a page of the web over the game's picture, with touches, scrolling and typing. A browser draws it
// in processes of its own, which start when the page is first shown and end with it. It can't leave the web:
// other addresses only reach `mayLoad`.
#pragma once

#include "engine/text_input.h"

class Browser;
class LivePicture;

class WebPage final : public TextInput {
public:
    struct Events {
        // Hears every address before it loads, whoever wants it: a link, a script, a redirect, a frame. The
        // page waits for the answer; false refuses. Whoever is asked may remove the page.
        std::function<bool(const std::string& address)> mayLoad;
        // The address can't be loaded, or the browser is missing or has ended. Comes once.
        std::function<void()> failed;
    };

    // x and y are the centre.
    static Ref<WebPage> make(const Ref<Group>& parent, double x, double y, double width, double height,
                             const std::string& address, Events events);
    ~WebPage() override;

    // Does nothing on the first page.
    void goBack();
    // Whether the player has touched the page or pressed a key since the last call. Scripts can't.
    bool takeTap() { return std::exchange(wasTapped_, false); }
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;
    void dropAll() override;
    void type(const std::string& text) override;
    void compose(const std::string& text) override;
    void press(const TypedKey& key) override;
    void turnWheel(double turns) override;
    Box line() const override;

private:
    void step();
    void hear(const std::string& event, const Value& what);
    void startBrowser(double scale);
    void begin();
    void open(const std::string& address);
    bool ask(const std::string& address);
    bool mayGoOn(const Value& request);
    void fail();
    void touch(const TouchEvent& event);
    void tell(const std::string& method, Value what = Value::object());

    std::unique_ptr<Browser> browser_;
    std::unique_ptr<LivePicture> picture_;
    std::string address_, session_, mainFrame_;
    Events events_;
    Point size_, finger_;
    bool wasTapped_ = false;
};

// For tests: hears the address of each page in place of a browser; the page stays empty.
void catchPages(std::function<void(const std::string& address)> listener);
