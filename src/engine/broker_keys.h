// Keys as the broker of the rooms writes them: what kind of key, 32 bytes and a check sum, in capital letters
// and digits.
#pragma once

#include <string>
#include <string_view>

enum class KeyKind { company, account, user };

// "UAB...": tells who somebody is.
std::string publicKeyText(KeyKind kind, std::string_view bytes);
// "SUAB...": signs for him.
std::string seedText(KeyKind kind, std::string_view bytes);

// "0a1f" as two bytes; nothing when it is no such text.
std::string fromHex(std::string_view digits);
std::string toHex(std::string_view bytes);

// The bytes in signs of an alphabet of 32 or 64, without anything at the end.
std::string inSigns(std::string_view bytes, std::string_view alphabet);
