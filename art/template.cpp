/*
 * Reads each template into memory once and turns it into finished SVG text by walking the parsed
 * tree. A Drawing goes from children to repeated to element, and a piece or content element leads
 * back to children with another sheet, scope or frame, so sheets can stand within sheets. Holes
 * and expressions are worked out with the Drawing as their helper; the paints they call for gather
 * in paints_, and whole sets their definitions before the body once that is done. The shown Studio
 * methods leave the sheets unchanged after construction, while piece numbers and paints belong to
 * one Drawing.
 */
#include "art/template.h"

#include "art/functions.h"
#include "art/lettering.h"
#include "art/markup.h"
#include "art/paints.h"
#include "engine/strings.h"

#include <optional>
#include <pugixml.hpp>
#include <set>
#include <stdexcept>

namespace art {

// The parsed documents, by file name without folder or extension. The nodes that of returns are
// handles into these documents, so a document must outlive every walk through it.
struct Studio::Sheets {
    pugi::xml_node of(const std::string& name) const {
        auto found = byName.find(name);
        if (found == byName.end()) throw std::runtime_error("there is no template called " + name);
        return found->second.document_element();
    }

    std::map<std::string, pugi::xml_document, std::less<>> byName;
};

Studio::Studio(const std::filesystem::path& templates)
    : palette_(templates / "palette.txt"), sheets_(std::make_unique<Sheets>()) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(templates)) {
        if (entry.path().extension() != ".svg" && entry.path().extension() != ".xml") continue;
        // Only the stem counts, so folders merely sort the files: a/tree.svg and b/tree.xml would
        // both be "tree" and are refused. The document is built inside the map and loaded there.
        auto [sheet, isNew] = sheets_->byName.try_emplace(entry.path().stem().string());
        if (!isNew) throw std::runtime_error("two templates are called " + entry.path().filename().string());
        pugi::xml_parse_result read = sheet->second.load_file(entry.path().c_str());
        if (!read) throw std::runtime_error(entry.path().string() + ": " + read.description());
    }
}

// Sheets is incomplete in the header, and unique_ptr needs the whole type to delete it, so the
// destructor has to be defined here.
Studio::~Studio() = default;

namespace {

// The attributes whose filled value goes through Paints::plain before it is written.
const std::set<std::string_view> paintAttributes = {"fill", "stroke", "stop-color", "flood-color"};
// On a piece these say where, whether and how it stands; all its other attributes are parameters.
const std::set<std::string_view> placement = {"if",        "each",    "x",      "y",         "scale", "turn",
                                              "transform", "opacity", "filter", "clip-path", "mask"};

}  // namespace

// One picture while it is put together.
class Drawing : public Helpers {
public:
    Drawing(const Studio& studio, Lettering& lettering)
        : studio_(studio), lettering_(lettering), paints_(studio.palette()) {}

    // The parameters are a copy because their own holes are filled first, from one another. Only
    // then do the defaults of the sheet join them, and the root's attributes and children are
    // filled from the result.
    std::string whole(const std::string& templateName, Scope parameters) {
        for (auto& [key, value] : parameters)
            value = fillHoles(value, parameters, *this);
        // Nobody called this sheet: the empty prefix leaves its ids as written, and the null scope
        // makes a content element draw nothing.
        Frame frame{"", {}, nullptr, nullptr};
        pugi::xml_node root = studio_.sheets_->of(templateName);
        std::string name = root.name(), body = "<" + name, drawn;
        inSheet(templateName, [&] {
            Scope scope = withDefaults(root, parameters);
            for (pugi::xml_attribute given : root.attributes())
                body += attribute(given.name(), fillHoles(given.value(), scope, *this));
            children(root, scope, frame, drawn);
        });
        // Drawing the children is what calls for paints, so the definitions can be asked for only
        // now. That is why drawn is kept apart from the opening tag.
        if (!paints_.definitions().empty()) drawn = "<defs>" + paints_.definitions() + "</defs>" + drawn;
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
        // Empty for the outermost sheet, "p3-" for the third piece. Without it two copies of one
        // piece would share their ids, and references could reach into the wrong copy.
        std::string idPrefix;
        pugi::xml_node content;
        // Content is written in the caller's sheet, so its holes and ids need the caller's scope
        // and frame. Both pointers lead to objects further up the call stack and hold only while
        // the piece is being drawn.
        const Scope* contentScope;
        const Frame* contentFrame;
    };

    // Each nested sheet puts its name in front as the error passes, so a message reads like a
    // path: "scene: tree: cannot read ...". Exceptions other than runtime_error pass unchanged.
    template <typename Work>
    static void inSheet(const std::string& name, Work work) {
        try {
            work();
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(name + ": " + error.what());
        }
    }

    // Defaults are filled in the order in which params lists them, so each can use the given
    // values and the defaults before it. A value given as empty counts as not given.
    Scope withDefaults(pugi::xml_node root, const Scope& given) {
        Scope scope = given;
        for (pugi::xml_attribute parameter : root.child("params").attributes()) {
            std::string& value = scope[parameter.name()];
            if (value.empty()) value = fillHoles(parameter.value(), scope, *this);
        }
        return scope;
    }

    // A let holds for the siblings after it and all that they contain, not for earlier siblings or
    // the parent. The scope is copied at the first let only, so elements without one cost no copy.
    void children(pugi::xml_node parent, const Scope& scope, const Frame& frame, std::string& out) {
        std::optional<Scope> own;
        for (pugi::xml_node child : parent.children()) {
            // Chosen anew for each child, since a let among the earlier ones may have brought own
            // into being.
            const Scope& current = own ? *own : scope;
            if (std::string_view(child.name()) == "let") {
                if (!own) own = scope;
                // Values are set one by one, so a later attribute of the same let can use an
                // earlier one.
                for (pugi::xml_attribute value : child.attributes()) {
                    (*own)[value.name()] = fillHoles(value.value(), *own, *this);
                }
            } else if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
                // The parser has already turned entities into plain characters, and holes may
                // bring in more of them, so escaping has to come after filling.
                out += escaped(fillHoles(child.value(), current, *this));
            } else if (child.type() == pugi::node_element) {
                repeated(child, current, frame, out);
            }
        }
    }

    // each="i in 1..5", each="angle in 0..330 step 30": the element once for every number.
    void repeated(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        std::string each = node.attribute("each").value();
        // Without each the element is drawn once, in the scope as it is.
        if (each.empty()) return element(node, scope, frame, out);
        std::vector<std::string> parts = split(each, " in ");
        std::vector<std::string> range = parts.size() == 2 ? split(parts[1], "..") : parts;
        if (parts.size() != 2 || range.size() != 2)
            throw std::runtime_error("cannot read each=\"" + each + "\"");
        // The step stands behind the last number: "0..330 step 30" splits into 330 and 30 and
        // gives twelve elements. All three numbers may be expressions.
        std::vector<std::string> end = split(range[1], " step ");
        double step = end.size() == 2 ? number(evaluate(end[1], scope, *this)) : 1;
        double last = number(evaluate(end[0], scope, *this));
        // The loop's name lives in a copy, so it may hide a value of the same name without
        // changing it for later siblings.
        Scope inner = scope;
        // The small allowance keeps the last number when fractions add up to slightly more: three
        // steps of 0.1 give 0.30000000000000004, which would miss 0.3. A start above the end draws
        // nothing.
        for (double i = number(evaluate(range[0], scope, *this)); i <= last + 1e-6; i += step) {
            inner[parts[0]] = text(i);
            element(node, inner, frame, out);
        }
    }

    void element(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        // The condition is tested once per repetition, after repeated has set the number, so it
        // can leave out single copies.
        if (pugi::xml_attribute condition = node.attribute("if")) {
            if (!isTrue(evaluate(condition.value(), scope, *this))) return;
        }
        std::string_view name = node.name();
        if (name == "params") return;
        if (name == "piece") return piece(node, scope, frame, out);
        if (name == "words") return words(node, scope, out);
        if (name == "content") {
            // Goes back to the scope and frame of the caller. A content element within that
            // content therefore means what the caller itself was given.
            if (frame.contentScope) children(frame.content, *frame.contentScope, *frame.contentFrame, out);
            return;
        }
        out += "<";
        out += name;
        bool isRound = name == "circle" || name == "ellipse";
        for (pugi::xml_attribute given : node.attributes()) {
            std::string_view key = given.name();
            if (key == "if" || key == "each") continue;
            std::string filled = value(key, given.value(), scope, frame);
            // A round shape hands its centre and size to the paint. The test works inside pieces
            // too, because value puts no prefix before paint ids.
            if (isRound && key == "fill" && filled.starts_with("url(#paint-"))
                filled = paintOnEllipse(filled, node, scope);
            out += attribute(key, filled);
        }
        out += ">";
        children(node, scope, frame, out);
        out += "</";
        out += name;
        out += ">";
    }

    // A missing measure counts as 0, so one sum serves both shapes: a circle with r 10 is 20 by
    // 20, an ellipse with rx 30 and ry 10 is 60 by 20. The node holds the raw text, so holes are
    // filled here again.
    std::string paintOnEllipse(const std::string& paint, pugi::xml_node node, const Scope& scope) {
        auto measure = [&](const char* key) {
            return number(fillHoles(node.attribute(key).as_string("0"), scope, *this));
        };
        double width = 2 * (measure("r") + measure("rx")), height = 2 * (measure("r") + measure("ry"));
        return paints_.onEllipse(paint, measure("cx"), measure("cy"), width, height);
    }

    // Fills the holes, settles paints, then makes ids belong to their piece. With the prefix
    // "p2-", the id "leaf" becomes "p2-leaf", "#leaf" in a link "#p2-leaf" and "url(#leaf)"
    // "url(#p2-leaf)".
    std::string value(std::string_view key, std::string_view given, const Scope& scope, const Frame& frame) {
        std::string filled = fillHoles(given, scope, *this);
        if (paintAttributes.contains(key)) filled = paints_.plain(filled);
        if (frame.idPrefix.empty()) return filled;
        if (key == "id") return frame.idPrefix + filled;
        // The ending also matches xlink:href. Links that do not start with # point outside the
        // picture and stay as they are.
        if (key.ends_with("href") && filled.starts_with("#")) return "#" + frame.idPrefix + filled.substr(1);
        // Paint definitions stand once for the whole picture, in the defs that whole writes, so
        // references to them must not take a piece's prefix.
        if (filled.starts_with("url(#") && !filled.starts_with("url(#paint-")) {
            return "url(#" + frame.idPrefix + filled.substr(5);
        }
        return filled;
    }

    // Parameters are filled in the caller's scope before the piece's sheet sees them. The "is"
    // among them names that sheet and is taken out, so that it does not arrive there as a value.
    void piece(pugi::xml_node node, const Scope& scope, const Frame& frame, std::string& out) {
        Scope parameters;
        for (pugi::xml_attribute given : node.attributes()) {
            if (!placement.contains(given.name()))
                parameters[given.name()] = fillHoles(given.value(), scope, *this);
        }
        std::string name = parameters.extract("is").mapped(), group = placeOfPiece(node, scope, frame);
        if (!group.empty()) out += "<g" + group + ">";
        // Looked up outside inSheet, so an unknown name is reported under the sheet that asked for
        // it.
        pugi::xml_node root = studio_.sheets_->of(name);
        inSheet(name, [&] {
            // The count runs through the whole drawing, nested pieces included, so no two pieces
            // share a prefix.
            Frame inner{"p" + std::to_string(++pieces_) + "-", node, &scope, &frame};
            children(root, withDefaults(root, parameters), inner, out);
        });
        if (!group.empty()) out += "</g>";
    }

    // The attributes of the group around a piece; none when it stands where it is.
    std::string placeOfPiece(pugi::xml_node node, const Scope& scope, const Frame& frame) {
        auto given = [&](const char* key) { return fillHoles(node.attribute(key).value(), scope, *this); };
        auto orZero = [](const std::string& value) { return value.empty() ? "0" : value; };
        // SVG applies the rightmost move first: the piece is scaled, turned about its own origin,
        // put through its transform and only then shifted. With x 10 and scale 2, a point at 3
        // lands at 16.
        std::string moves, group;
        if (node.attribute("x") || node.attribute("y"))
            moves += "translate(" + orZero(given("x")) + " " + orZero(given("y")) + ")";
        moves += given("transform");
        if (node.attribute("turn")) moves += "rotate(" + given("turn") + ")";
        if (node.attribute("scale")) moves += "scale(" + given("scale") + ")";
        if (!moves.empty()) group += attribute("transform", moves);
        for (const char* key : {"opacity", "filter", "clip-path", "mask"}) {
            // These go through value with the caller's frame, since a filter, clip path or mask
            // named here is an id of the calling sheet.
            if (pugi::xml_attribute look = node.attribute(key))
                group += attribute(key, value(key, look.value(), scope, frame));
        }
        return group;
    }

    void words(pugi::xml_node node, const Scope& scope, std::string& out) {
        auto given = [&](const char* key, const std::string& otherwise) {
            pugi::xml_attribute found = node.attribute(key);
            return found ? fillHoles(found.value(), scope, *this) : otherwise;
        };
        std::string whole = given("text", "");
        if (whole.empty()) return;
        TextLine line;
        line.size = number(given("size", "24"));
        line.weight = given("weight", line.weight);
        line.anchor = given("anchor", line.anchor);
        line.tracking = number(given("tracking", "0"));
        line.maxWidth = number(given("fit", "0"));
        line.arc = number(given("arc", "0"));
        // Both defaults follow the size: at 24 the lines stand 26.88 apart and the outline is 3.12
        // wide. Below a size of about 15 the outline stays at 2.
        double leading = number(given("leading", text(line.size * 1.12)));
        double outlineWidth = number(given("outline-width", text(std::max(2.0, line.size * 0.13))));
        std::string outline = paints_.plain(given("outline", "ink"));
        std::string place =
            "translate(" + given("x", "0") + " " + given("y", "0") + ")" + given("transform", "");

        std::string letters = outlines(split(whole, "\\n"), line, leading);
        // The opacity lies on the group around both layers, so they fade as one and the outline
        // does not show through the letters.
        out += "<g" + attribute("transform", place) + attribute("opacity", given("opacity", "1")) + ">";
        if (outline != "none") {
            // A stroke runs along the middle of the edge, half of it inside the letter, where the
            // fill covers it. Twice the width therefore leaves outlineWidth to be seen outside.
            out += "<g stroke-linejoin=\"round\"" + attribute("fill", outline) +
                   attribute("stroke", outline) + attribute("stroke-width", text(outlineWidth * 2)) + ">" +
                   letters + "</g>";
        }
        out += "<g" + attribute("fill", paints_.plain(given("fill", "white"))) + ">" + letters + "</g></g>";
    }

    // A path for each line; y = 0 is the middle of them all.
    std::string outlines(const std::vector<std::string>& lines, TextLine look, double leading) {
        std::string paths;
        double y = -leading * double(lines.size() - 1) / 2;
        for (const std::string& words : lines) {
            look.text = words;
            paths += "<path" + attribute("d", lettering_.outline(look)) +
                     attribute("transform", "translate(0 " + text(y) + ")") + "/>";
            y += leading;
        }
        return paths;
    }

    const Studio& studio_;
    Lettering& lettering_;
    Paints paints_;
    int pieces_ = 0;
};

// The first that knows the name wins: the general functions, then the paints, then those that need
// this drawing's paints or lettering.
std::string Drawing::call(const std::string& function, const std::vector<std::string>& arguments) {
    if (auto result = callFunction(function, arguments)) return *result;
    if (auto paint = paints_.call(function, arguments)) return *paint;
    if (function == "mix")
        return mixColours(paints_.plain(arguments.at(0)), paints_.plain(arguments.at(1)),
                          number(arguments.at(2)));
    if (function == "share") return text(shareOf(paints_.plain(arguments.at(0)), arguments.at(1)));
    // Measured with the weight and tracking of a fresh TextLine, so it matches words that leave
    // these at their defaults.
    if (function == "wordWidth") {
        TextLine line;
        line.text = arguments.at(0);
        line.size = number(arguments.at(1));
        return text(lettering_.width(line));
    }
    throw std::runtime_error("there is no function \"" + function + "\"");
}

// Only the names in the sheet's params count, even those whose default is empty.
void Studio::expectValue(const std::string& templateName, const std::string& value) const {
    if (!sheets_->of(templateName).child("params").attribute(value.c_str()))
        throw std::runtime_error(templateName + " takes no \"" + value + "\"");
}

// A new Drawing for each call, so paints and piece numbers start afresh and concurrent calls share
// neither.
std::string Studio::draw(const std::string& templateName, const Scope& parameters,
                         Lettering& lettering) const {
    return Drawing(*this, lettering).whole(templateName, parameters);
}

}  // namespace art
