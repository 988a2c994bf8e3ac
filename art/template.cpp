#include "art/template.h"

#include "art/lettering.h"

#include <cmath>
#include <optional>
#include <pugixml.hpp>
#include <set>
#include <stdexcept>

struct Studio::Sheets {
    std::map<std::string, pugi::xml_document, std::less<>> byName;
};

Studio::Studio(const std::filesystem::path& templates)
    : palette_(templates / "palette.txt"), sheets_(std::make_unique<Sheets>()) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(templates)) {
        if (entry.path().extension() != ".svg" && entry.path().extension() != ".xml") continue;
        auto [sheet, isNew] = sheets_->byName.try_emplace(entry.path().stem().string());
        if (!isNew) throw std::runtime_error("two templates are called " + entry.path().filename().string());
        pugi::xml_parse_result read = sheet->second.load_file(entry.path().c_str());
        if (!read) throw std::runtime_error(entry.path().string() + ": " + read.description());
    }
}

Studio::~Studio() = default;

namespace {

const std::set<std::string_view> paintAttributes = {"fill", "stroke", "stop-color", "flood-color"};
// On a piece these say where and how it stands; all its other attributes are parameters.
const std::set<std::string_view> placement = {"x",       "y",      "scale",     "turn", "transform",
                                              "opacity", "filter", "clip-path", "mask"};

std::string escaped(std::string_view plain) {
    std::string result;
    for (char sign : plain) {
        switch (sign) {
            case '&':
                result += "&amp;";
                break;
            case '<':
                result += "&lt;";
                break;
            case '"':
                result += "&quot;";
                break;
            default:
                result += sign;
        }
    }
    return result;
}

std::string attribute(std::string_view name, std::string_view value) {
    return " " + std::string(name) + "=\"" + escaped(value) + "\"";
}

std::vector<std::string> split(const std::string& whole, std::string_view separator) {
    std::vector<std::string> parts;
    std::size_t start = 0;
    for (std::size_t end; (end = whole.find(separator, start)) != std::string::npos;) {
        parts.push_back(whole.substr(start, end - start));
        start = end + separator.size();
    }
    parts.push_back(whole.substr(start));
    return parts;
}

}  // namespace

// One picture while it is put together.
class Drawing : public Helpers {
public:
    Drawing(const Studio& studio, Lettering& lettering) : studio_(studio), lettering_(lettering) {}

    std::string whole(const std::string& templateName, Scope parameters) {
        for (auto& [key, value] : parameters)
            value = fillHoles(value, parameters, *this);
        Frame frame{"", {}, nullptr, nullptr};
        pugi::xml_node root = sheet(templateName);
        std::string name = root.name(), body = "<" + name, drawn;
        inSheet(templateName, [&] {
            Scope scope = withDefaults(root, parameters);
            for (pugi::xml_attribute given : root.attributes())
                body += attribute(given.name(), fillHoles(given.value(), scope, *this));
            children(root, scope, frame, drawn);
        });
        if (!paints_.empty()) drawn = "<defs>" + paints_ + "</defs>" + drawn;
        return body + ">" + drawn + "</" + name + ">\n";
    }

    bool knowsColour(std::string_view name) const override { return studio_.palette().knows(name); }
    std::string tone(const std::string& colour, const std::string& tone) const override {
        return studio_.palette().tone(colour, tone);
    }
    std::string call(const std::string& function, const std::vector<std::string>& arguments) override;

private:
    // The sheet that is being drawn: what its ids begin with, and what its caller put between the tags.
    struct Frame {
        std::string idPrefix;
        pugi::xml_node content;
        const Scope* contentScope;
        const Frame* contentFrame;
    };

    pugi::xml_node sheet(const std::string& name) const {
        auto found = studio_.sheets_->byName.find(name);
        if (found == studio_.sheets_->byName.end())
            throw std::runtime_error("there is no template called " + name);
        return found->second.document_element();
    }

    template <typename Work>
    static void inSheet(const std::string& name, Work work) {
        try {
            work();
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(name + ": " + error.what());
        }
    }

    Scope withDefaults(pugi::xml_node root, const Scope& given) {
        Scope scope = given;
        for (pugi::xml_attribute parameter : root.child("params").attributes()) {
            std::string& value = scope[parameter.name()];
            if (value.empty()) value = fillHoles(parameter.value(), scope, *this);
        }
        return scope;
    }

    void children(pugi::xml_node parent, const Scope& scope, const Frame& frame, std::string& out) {
        std::optional<Scope> own;
        for (pugi::xml_node child : parent.children()) {
            const Scope& current = own ? *own : scope;
            if (std::string_view(child.name()) == "let") {
                if (!own) own = scope;
                for (pugi::xml_attribute value : child.attributes()) {
                    (*own)[value.name()] = fillHoles(value.value(), *own, *this);
                }
            } else if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
                out += escaped(fillHoles(child.value(), current, *this));
            } else if (child.type() == pugi::node_element) {
                repeated(child, current, frame, out);
            }
        }
    }

    // each="i in 1..5", each="angle in 0..330 step 30": the element once for every number.
    void repeated(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        std::string each = node.attribute("each").value();
        if (each.empty()) return element(node, scope, frame, out);
        std::vector<std::string> parts = split(each, " in ");
        std::vector<std::string> range = parts.size() == 2 ? split(parts[1], "..") : parts;
        if (parts.size() != 2 || range.size() != 2)
            throw std::runtime_error("cannot read each=\"" + each + "\"");
        std::vector<std::string> end = split(range[1], " step ");
        double step = end.size() == 2 ? number(evaluate(end[1], scope, *this)) : 1;
        double last = number(evaluate(end[0], scope, *this));
        Scope inner = scope;
        for (double i = number(evaluate(range[0], scope, *this)); i <= last + 1e-6; i += step) {
            inner[parts[0]] = text(i);
            element(node, inner, frame, out);
        }
    }

    void element(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        if (pugi::xml_attribute condition = node.attribute("if")) {
            if (!isTrue(evaluate(condition.value(), scope, *this))) return;
        }
        std::string_view name = node.name();
        if (name == "params") return;
        if (name == "piece") return piece(node, scope, frame, out);
        if (name == "words") return words(node, scope, out);
        if (name == "content") {
            if (frame.contentScope) children(frame.content, *frame.contentScope, *frame.contentFrame, out);
            return;
        }
        out += "<";
        out += name;
        for (pugi::xml_attribute given : node.attributes()) {
            std::string_view key = given.name();
            if (key == "if" || key == "each") continue;
            out += attribute(key, value(key, given.value(), scope, frame));
        }
        out += ">";
        children(node, scope, frame, out);
        out += "</";
        out += name;
        out += ">";
    }

    std::string value(std::string_view key, std::string_view given, const Scope& scope, const Frame& frame) {
        std::string filled = fillHoles(given, scope, *this);
        if (paintAttributes.contains(key)) filled = paint(filled);
        if (frame.idPrefix.empty()) return filled;
        if (key == "id") return frame.idPrefix + filled;
        if (key.ends_with("href") && filled.starts_with("#")) return "#" + frame.idPrefix + filled.substr(1);
        if (filled.starts_with("url(#") && !filled.starts_with("url(#paint-")) {
            return "url(#" + frame.idPrefix + filled.substr(5);
        }
        return filled;
    }

    std::string paint(const std::string& colour) const {
        return knowsColour(colour) ? tone(colour, "base") : colour;
    }

    void piece(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        std::string name = fillHoles(node.attribute("is").value(), scope, *this);
        Scope parameters;
        std::string group, moves;
        for (pugi::xml_attribute given : node.attributes()) {
            std::string_view key = given.name();
            if (key == "is" || key == "if" || key == "each") continue;
            if (!placement.contains(key)) {
                parameters[given.name()] = fillHoles(given.value(), scope, *this);
            } else if (key != "x" && key != "y" && key != "scale" && key != "turn" && key != "transform") {
                group += attribute(key, value(key, given.value(), scope, frame));
            }
        }
        auto filled = [&](const char* key) { return fillHoles(node.attribute(key).value(), scope, *this); };
        if (node.attribute("x") || node.attribute("y")) {
            std::string x = filled("x"), y = filled("y");
            moves += "translate(" + (x.empty() ? "0" : x) + " " + (y.empty() ? "0" : y) + ")";
        }
        moves += filled("transform");
        if (node.attribute("turn")) moves += "rotate(" + filled("turn") + ")";
        if (node.attribute("scale")) moves += "scale(" + filled("scale") + ")";
        if (!moves.empty()) group += attribute("transform", moves);

        if (!group.empty()) out += "<g" + group + ">";
        pugi::xml_node root = sheet(name);
        inSheet(name, [&] {
            Frame inner{"p" + std::to_string(++pieces_) + "-", node, &scope, &frame};
            children(root, withDefaults(root, parameters), inner, out);
        });
        if (!group.empty()) out += "</g>";
    }

    void words(pugi::xml_node node, const Scope& scope, std::string& out) {
        auto given = [&](const char* key, const std::string& otherwise) {
            pugi::xml_attribute found = node.attribute(key);
            return found ? fillHoles(found.value(), scope, *this) : otherwise;
        };
        std::string whole = given("text", "");
        if (whole.empty()) return;
        Line line;
        line.size = number(given("size", "24"));
        line.weight = given("weight", line.weight);
        line.anchor = given("anchor", line.anchor);
        line.tracking = number(given("tracking", "0"));
        line.maxWidth = number(given("fit", "0"));
        line.arc = number(given("arc", "0"));
        double leading = number(given("leading", text(line.size * 1.12)));
        double outlineWidth = number(given("outline-width", text(std::max(2.0, line.size * 0.13))));
        std::string fill = paint(given("fill", "white")), outline = paint(given("outline", "ink"));

        std::vector<std::string> lines = split(whole, "\\n");
        double y = -leading * double(lines.size() - 1) / 2;
        std::string behind, front;
        for (const std::string& words : lines) {
            line.text = words;
            std::string path = attribute("d", lettering_.outline(line));
            std::string move = attribute("transform", "translate(0 " + text(y) + ")");
            behind += "<path" + path + move + "/>";
            front += "<path" + path + move + "/>";
            y += leading;
        }
        out += "<g" + attribute("transform", "translate(" + given("x", "0") + " " + given("y", "0") + ")" +
                                                 given("transform", ""));
        if (node.attribute("opacity")) out += attribute("opacity", given("opacity", "1"));
        out += ">";
        if (outline != "none" && outlineWidth > 0) {
            out += "<g stroke-linejoin=\"round\"" + attribute("fill", outline) +
                   attribute("stroke", outline) + attribute("stroke-width", text(outlineWidth * 2)) + ">" +
                   behind + "</g>";
        }
        out += "<g" + attribute("fill", fill) + ">" + front + "</g></g>";
    }

    // A gradient in the picture's own definitions, made once however often it is asked for.
    std::string gradient(const std::string& element, const std::string& geometry, const std::string& stops) {
        std::string definition = geometry + ">" + stops + "</" + element + ">";
        auto [found, isNew] =
            gradients_.try_emplace(definition, "paint-" + std::to_string(gradients_.size() + 1));
        if (isNew) paints_ += "<" + element + attribute("id", found->second) + definition;
        return "url(#" + found->second + ")";
    }

    static std::string stop(double offset, const std::string& colour, double opacity = 1) {
        return "<stop" + attribute("offset", text(offset)) + attribute("stop-color", colour) +
               (opacity < 1 ? attribute("stop-opacity", text(opacity)) : "") + "/>";
    }

    // From the top down at 0 degrees, from the left to the right at 90.
    static std::string direction(const std::vector<std::string>& arguments) {
        double angle = (arguments.size() > 1 ? number(arguments[1]) : 0) * M_PI / 180;
        double x = std::sin(angle) / 2, y = std::cos(angle) / 2;
        return attribute("x1", text(0.5 - x)) + attribute("y1", text(0.5 - y)) +
               attribute("x2", text(0.5 + x)) + attribute("y2", text(0.5 + y));
    }

    static bool contains(const std::string& text, const std::string& part) {
        return text.find(part) != std::string::npos;
    }

    // Path data of crossing slanted lines over a field, so far apart.
    static std::string lattice(double width, double height, double distance) {
        std::string path;
        for (double x = -height; x < width; x += distance) {
            path += "M" + text(x) + " 0 l" + text(height) + " " + text(height);
            path += "M" + text(x) + " " + text(height) + " l" + text(height) + " " + text(-height);
        }
        return path;
    }

    std::string paintCalled(const std::string& function, const std::vector<std::string>& arguments);

    const Studio& studio_;
    Lettering& lettering_;
    int pieces_ = 0;
    std::string paints_;
    std::map<std::string, std::string> gradients_;
};

std::string Drawing::call(const std::string& function, const std::vector<std::string>& arguments) {
    auto given = [&](std::size_t i) { return i < arguments.size() ? number(arguments[i]) : 0.0; };
    auto degrees = [&] { return given(0) * M_PI / 180; };
    if (function == "sin") return text(std::sin(degrees()));
    if (function == "cos") return text(std::cos(degrees()));
    if (function == "min") return text(std::min(given(0), given(1)));
    if (function == "max") return text(std::max(given(0), given(1)));
    if (function == "abs") return text(std::abs(given(0)));
    if (function == "round") return text(std::round(given(0)));
    if (function == "floor") return text(std::floor(given(0)));
    if (function == "sqrt") return text(std::sqrt(given(0)));
    if (function == "random") {
        // The same number for the same seed, between two bounds.
        double wave = std::sin(given(0) * 12.9898 + 4.1414) * 43758.5453;
        double from = given(1), to = arguments.size() > 2 ? given(2) : 1;
        return text(from + (wave - std::floor(wave)) * (to - from));
    }
    if (function == "pick") {
        // pick(2, 'a', 'b', 'c') is b.
        auto place = std::size_t(std::max(1.0, given(0)));
        return arguments.at(std::min(place, arguments.size() - 1));
    }
    if (function == "wordWidth") {
        Line line;
        line.text = arguments.at(0);
        line.size = given(1);
        return text(lettering_.width(line));
    }
    if (function == "has") return contains(arguments.at(0), arguments.at(1)) ? "1" : "";
    if (function == "match") {
        // match(text, 'part', 'value', ..., 'otherwise'): the value of the first part that the text holds.
        for (std::size_t i = 1; i + 1 < arguments.size(); i += 2)
            if (contains(arguments[0], arguments[i])) return arguments[i + 1];
        return arguments.back();
    }
    if (function == "lattice") return lattice(given(0), given(1), given(2));
    if (function == "share") {
        // share(gold, 'red') is how much red there is in gold, from 0 to 1.
        return text(shareOf(paint(arguments.at(0)), arguments.at(1)));
    }
    if (arguments.empty()) throw std::runtime_error("\"" + function + "\" needs something in its brackets");
    return paintCalled(function, arguments);
}

std::string Drawing::paintCalled(const std::string& function, const std::vector<std::string>& arguments) {
    std::string colour = arguments[0];
    if (function == "mix") return mixColours(paint(colour), paint(arguments.at(1)), number(arguments.at(2)));
    if (function == "ramp") {
        return gradient("linearGradient", direction(arguments),
                        stop(0, tone(colour, "light")) + stop(0.5, tone(colour, "base")) +
                            stop(1, tone(colour, "shade")));
    }
    if (function == "orb") {
        return gradient("radialGradient",
                        attribute("cx", "0.36") + attribute("cy", "0.3") + attribute("r", "0.75"),
                        stop(0, tone(colour, "shine")) + stop(0.25, tone(colour, "light")) +
                            stop(0.6, tone(colour, "base")) + stop(1, tone(colour, "shade")));
    }
    if (function == "fade") {
        return gradient("linearGradient", direction(arguments),
                        stop(0, paint(colour)) + stop(1, paint(colour), 0));
    }
    if (function == "glow") {
        std::string inner =
            stop(0, paint(colour)) + stop(0.25, paint(colour), 0.85) + stop(0.5, paint(colour), 0.5);
        return gradient("radialGradient", "",
                        inner + stop(0.75, paint(colour), 0.16) + stop(1, paint(colour), 0));
    }
    throw std::runtime_error("there is no function \"" + function + "\"");
}

std::string Studio::draw(const std::string& templateName, const Scope& parameters,
                         Lettering& lettering) const {
    return Drawing(*this, lettering).whole(templateName, parameters);
}
