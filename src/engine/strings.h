// Cutting and joining texts.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// The pieces between the separators, empty ones included.
inline std::vector<std::string> split(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos;) {
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

inline std::vector<std::string> split(std::string_view text, char separator) {
    return split(text, std::string_view(&separator, 1));
}

inline std::string joined(const std::vector<std::string>& pieces, std::string_view between) {
    std::string whole;
    for (const std::string& piece : pieces)
        whole.append(&piece == &pieces.front() ? "" : between).append(piece);
    return whole;
}

// Not inlined: GCC 12 would warn of copies that never happen.
[[gnu::noinline]] inline void replaceAll(std::string& text, std::string_view from, std::string_view to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
}
