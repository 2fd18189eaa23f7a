/*
 * Looks up sentences by their English text and fills in their placeholders. The constructor loads
 * one language's JSON object into the map and is its only writer; message reads it and falls back
 * to the sentence itself.
 */
#include "engine/text/text_catalog.h"

#include "base/json.h"
#include "base/json_text.h"
#include "base/resources.h"

namespace zrv {
namespace {

constexpr std::string_view SOURCE_LANGUAGE = "en";

void replace_all(std::string& text, std::string_view from, std::string_view to) {
  // Goes on behind what was put in, so a value that contains its own placeholder does not repeat
  // forever.
  for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
    text.replace(at, from.size(), to);
}

}  // namespace

ZrvTextCatalog::Value::Value(double number) {
  append_number(text, number);
}

ZrvTextCatalog::ZrvTextCatalog(const Resources& files, const std::vector<std::string>& languages) {
  for (const std::string& locale : languages) {
    const std::string language = locale.substr(0, locale.find_first_of("_-."));
    // English needs no file, and languages after it are not tried.
    if (language == SOURCE_LANGUAGE) return;
    const auto sentences = files.read_json("Content/Texts/" + language + ".json");
    if (!sentences || !sentences->is_object()) continue;
    for (const auto& [english, translation] : sentences->items())
      if (auto text = read_text(translation, 1)) translations_.emplace(english, std::move(*text));
    return;
  }
}

std::string ZrvTextCatalog::message(std::string_view sentence, Values values) const {
  const auto found = translations_.find(sentence);
  std::string text = found == translations_.end() ? std::string(sentence) : found->second;
  for (const auto& [name, value] : values) replace_all(text, "{" + std::string(name) + "}", value.text);
  return text;
}

}  // namespace zrv
