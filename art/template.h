// Templates are ordinary SVG files with holes and a few elements of our own; README.md tells
// how to write them. A Studio reads them once and fills them in, for many threads at a time.
#pragma once

#include "art/expression.h"
#include "art/palette.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>

namespace art {

class Lettering;

class Studio {
public:
    explicit Studio(const std::filesystem::path& templates);
    ~Studio();

    // Fails when the template has no such value: a slip in its name would change nothing.
    void expectValue(const std::string& templateName, const std::string& value) const;
    // The finished SVG text. Words are set with the calling thread's lettering.
    std::string draw(const std::string& templateName, const Scope& parameters, Lettering& lettering) const;
    const Palette& palette() const { return palette_; }

private:
    friend class Drawing;
    struct Sheets;

    Palette palette_;
    std::unique_ptr<Sheets> sheets_;
};

}  // namespace art
