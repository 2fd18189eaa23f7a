#include "client/narrator/announcements.h"

#include <algorithm>
#include <regex>

#include "base/text.h"

namespace zrv {
namespace {

// clang-format off
constexpr struct { std::string_view id, event; } ALIASES[] = {
    {"match_start_2",    "match_start"},
    {"one_minute",       "low_time"},
    {"double_kill",      "multikill_2"},
    {"triple_kill",      "multikill_3"},
    {"rampage",          "killstreak_5"},
    {"running_block",    "killstreak_5"},
    {"untouchable",      "killstreak_10"},
    {"capture_a_ours",   "capture"},
    {"capture_b_ours",   "capture"},
    {"capture_c_ours",   "capture"},
    {"capture_a_theirs", "capture_lost"},
    {"capture_b_theirs", "capture_lost"},
    {"capture_c_theirs", "capture_lost"},
    {"victory",          "win"},
    {"defeat",           "lose"},
};
// clang-format on

constexpr const char* PROFANITY =
    "\\b(fuck[a-z']*|motherfuck[a-z']*|shit[a-z']*|bullshit[a-z']*|bitch[a-z']*|bastard[a-z']*|asshole[a-z']*"
    "|damn(ed|it)?\\b|ass(es)?\\b|hell\\b)";

}  // namespace

std::string_view event_for(std::string_view id) {
  const auto* alias = std::ranges::find_if(ALIASES, [id](const auto& row) { return row.id == id; });
  return alias == std::end(ALIASES) ? id : alias->event;
}

std::string strip_tags(std::string_view line) {
  std::string text(line);
  for (std::size_t from = 0; (from = text.find('[', from)) != std::string::npos;) {
    const std::size_t to = text.find(']', from);
    if (to == std::string::npos) break;
    text.erase(from, to + 1 - from);
  }
  text = trimmed(text);
  for (std::size_t at = 0; (at = text.find("  ", at)) != std::string::npos; ++at) text.erase(at, 1);
  return text;
}

std::string mask(std::string caption) {
  static const std::regex words(PROFANITY, std::regex::icase | std::regex::optimize);
  const std::string before = caption;
  for (std::sregex_iterator word(before.begin(), before.end(), words), end; word != end; ++word)
    std::fill_n(caption.begin() + word->position() + 1, word->length() - 1, '*');
  return caption;
}

}  // namespace zrv
