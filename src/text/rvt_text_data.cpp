#include "text/rvt_text_data.h"

#include "text/text_table.h"

namespace {

std::filesystem::path textFolder;
std::optional<TextTable> table;  // read when the first text is asked for
std::function<std::string()> language = [] { return "ja"; };

// The columns to look into, until one has a text.
std::vector<std::string_view> columnsFor(std::string_view code) {
    if (code == "zHs") return {"zHs", "zHt", "ja"};
    if (code == "zHt") return {"zHt", "ja"};
    if (code == "id") return {"id", "ja"};
    return {"ja"};
}

bool isSlot(std::string_view mark) {
    return mark.size() == 3 && mark[0] == '{' && mark[1] >= '1' && mark[1] <= '3' && mark[2] == '}';
}

std::string fillSlots(std::string_view text, const Value::Items& params) {
    std::string filled;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (!isSlot(text.substr(at, 3))) {
            filled += text[at];
            continue;
        }
        std::size_t index = text[at + 1] - '1';
        if (index < params.size()) filled += params[index].text("");
        at += 2;
    }
    return filled;
}

}  // namespace

void setTextFolder(const std::filesystem::path& folder) {
    textFolder = folder;
    table.reset();
}

void setTextLanguage(std::function<std::string()> currentLanguage) { language = std::move(currentLanguage); }

std::string getTextData(std::optional<int> id, const Value::Items& params) {
    if (!table) table = readTextTable(textFolder / "texts.txt");
    auto entry = table->find(id.value_or(0));
    if (entry == table->end()) return "";
    for (auto code : columnsFor(language())) {
        auto column = entry->second.find(code);
        if (column == entry->second.end()) continue;
        auto text = fillSlots(column->second, params);
        if (!text.empty()) return text;
    }
    return "";
}
