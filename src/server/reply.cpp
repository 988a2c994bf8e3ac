#include "server/reply.h"

#include "text/rvt_text_data.h"

Value readReply(const ReplyEvent& event) {
    Value reply = event.isError ? Value() : Value::parse(event.response);
    return reply.isObject() ? reply : Value();
}

bool isAccepted(const Value& reply) {
    std::string result = reply["result"].text("");
    return reply.isObject() && result != "error" && result != "NG";
}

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
