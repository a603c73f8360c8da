#include "data/Texts.h"

#include "data/Tables.h"
#include "engine/Files.h"
#include "engine/Log.h"

Texts::Texts() {
    reload();
}

void Texts::reload() {
    texts_.clear();
    for (const std::string& name : files().list("texts", ".json")) {
        const Value texts = Value::parse(files().read(name).value_or(""));
        if (!texts.ok()) logError("{} is left out: {}", name, texts.error());
        for (const auto& [key, text] : texts.entries())
            if (!texts_.emplace(key.toString(), text.toString()).second)
                logWarning("{}: the text {} stands in an earlier file too", name, key.toString());
    }
}

std::string Texts::get(std::string_view key) const {
    std::string bare(key);
    std::erase(bare, '@');
    const auto text = texts_.find(bare);
    if (text != texts_.end()) return text->second;
    if (bare.size() < key.size()) logMissing("the text {} is missing", key);
    return std::string(key);
}

std::string fillText(std::string text, const std::vector<Value>& values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::string place = fmt::format("#v{}#", i + 1), value = values[i].toString();
        for (std::size_t at = 0; (at = text.find(place, at)) != text.npos; at += value.size())
            text.replace(at, place.size(), value);
    }
    return text;
}

std::string errorText(const Value& code) {
    const Value row = table("data_error_error").find(code);
    return row.isNull() ? tr("@cuo") + code.toString() : row["prompt"].toString();
}

std::string messageText(int id) {
    const Value row = table("data_message_message").find(id);
    return row.isNull() ? tr("@cuo") + std::to_string(id) : row["text"].toString();
}
