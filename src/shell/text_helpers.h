// Small work on texts: cutting, counting, and the form in which requests travel.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// The pieces between the separators, empty ones included.
std::vector<std::string> split(std::string_view text, std::string_view separator);
// How often the pattern stands in the text, without overlaps.
int stringCount(std::string_view text, std::string_view pattern);

// The encoding of a form: letters, digits, "+" for a blank, and "%XX".
std::string escape(std::string_view text);

// How many bytes the character has that starts there; 1 for a byte that starts none.
int utf8charbytes(std::string_view text, std::size_t position = 0);
// In characters, not bytes.
int utf8len(std::string_view text);
// At most that many characters.
std::string utf8start(std::string_view text, int length);
