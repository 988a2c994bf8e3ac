#include "server/reply.h"

#include "text/rvt_text_data.h"

std::string messageOf(const Value& reply, const std::string& otherwise) {
    std::string words = reply["messe"].text("");
    return words.empty() ? otherwise : words;
}

std::string refusalText(const Value& reply, const ReasonTexts& reasons) {
    if (std::string words = reply["messe"].text(""); !words.empty()) return words;
    std::string info = reply["info"].text("");
    for (const auto& [reason, text] : reasons)
        if (info == reason) return text;
    return getTextData(TextId::requestFailed);
}
