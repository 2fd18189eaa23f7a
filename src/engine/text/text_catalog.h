// What the game says, in the player's language. Sentences are written in English in the code, and English is
// also the key under which their translations are found.
#pragma once

#include <concepts>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zrv {

class Resources;

class ZrvTextCatalog {
 public:
  // What stands in a placeholder's place.
  struct Value {
    Value(std::string words) : text(std::move(words)) {}
    Value(std::string_view words) : text(words) {}
    Value(const char* words) : text(words) {}
    Value(std::integral auto number) : text(std::to_string(number)) {}
    Value(bool truth) : text(truth ? "true" : "false") {}
    Value(double number);  // as short as it can be written; for fixed decimals hand in a text

    std::string text;
  };
  using Values = std::initializer_list<std::pair<std::string_view, Value>>;

  // Without files the game speaks English.
  ZrvTextCatalog() = default;
  // Speaks the first of the player's languages ("de_AT", "en") that the game knows. Content/Texts/de.json
  // holds German: {"Back": "Zurück"}. What it lacks stays English.
  ZrvTextCatalog(const Resources& files, const std::vector<std::string>& languages);

  //   texts.message("{bearing} · {distance} m", {{"bearing", texts.message("Left")}, {"distance", 12}})
  // Placeholders are filled one after the other, so a value may bring along those of later ones. One without
  // a value stays as it is.
  std::string message(std::string_view sentence, Values values = {}) const;

 private:
  std::map<std::string, std::string, std::less<>> translations_;
};

}  // namespace zrv
