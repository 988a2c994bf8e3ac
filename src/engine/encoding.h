// Bytes as text: hexadecimal, Base32 and Base64 (RFC 4648).
#pragma once

#include <string>
#include <string_view>

std::string toHex(std::string_view bytes);
// "0a1f" as two bytes; nothing when it is no such text.
std::string fromHex(std::string_view digits);

// Both without padding at the end.
std::string toBase32(std::string_view bytes);
std::string toBase64Url(std::string_view bytes);

// Of the plain alphabet. What follows the last group of four is left out.
std::string fromBase64(std::string_view text);
