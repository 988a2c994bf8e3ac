/*
 * Serves a page by setting the text of one file below pages into the shared frame.html. webPage
 * cuts the request down to a bare name with pageName, and only what isName accepts ever becomes
 * part of a file path.
 */
#include "localserver/pages.h"

#include "engine/files.h"
#include "localserver/form.h"

namespace localserver {

namespace {

// The last part of the path, without what surrounds it.
std::string_view pageName(std::string_view path) {
    path = path.substr(0, path.find('?'));
    if (path.ends_with('/')) path.remove_suffix(1);
    // Without a slash rfind gives npos, and npos + 1 is 0, so the whole text stays.
    path.remove_prefix(path.rfind('/') + 1);
    if (path.ends_with(".html")) path.remove_suffix(5);
    return path;
}

bool isName(std::string_view text) {
    return !text.empty() &&
           std::ranges::all_of(text, [](unsigned char sign) { return std::isalnum(sign) || sign == '_'; });
}

}  // namespace

std::optional<std::string> webPage(const Content& content, std::string_view path) {
    std::string_view name = pageName(path);
    auto folder = content.folder() / "pages";
    // A name of letters, digits and underlines holds no dot or slash, so it cannot lead out of the
    // folder.
    std::string text = isName(name) ? readFile(folder / (std::string(name) + ".html")).value_or("") : "";
    // An empty file counts as missing, and the frame is no page of its own.
    if (text.empty() || name == "frame") return std::nullopt;
    std::string page = readFile(folder / "frame.html").value_or("");
    replaceAll(page, "{{page}}", text);
    return page;
}

}  // namespace localserver
