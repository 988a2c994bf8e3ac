// Small work on texts: cutting, counting, and the form in which requests travel.
#pragma once

#include "engine/strings.h"

// How often the pattern stands in the text, without overlaps.
int stringCount(std::string_view text, std::string_view pattern);
// What stands between the first `open` from there on and the next `close`; all of it when one is missing.
std::string subString(std::string_view text, std::string_view open, std::string_view close,
                      std::size_t from = 0);

// The encoding of a form: letters, digits, "+" for a blank, and "%XX".
std::string escape(std::string_view text);

// Whether all is ASCII digits, or digits and letters; the first byte that is neither goes into `other`.
bool isHanAlphaNum(std::string_view text, char* other = nullptr);
bool isHanAlpha(std::string_view text, char* other = nullptr);

// How many bytes the character has that starts there; 1 for a byte that starts none.
int utf8charbytes(std::string_view text, std::size_t position = 0);
// In characters, not bytes.
int utf8len(std::string_view text);
// The characters from `first` to `last`, counted from 1, or from the end: -1 is the last one.
std::string utf8sub(std::string_view text, int first, int last = -1);
