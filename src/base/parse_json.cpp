// Reads JSON text. The library's own parser takes several times as long for what is sent all the time: short
// keys, plain texts and numbers with a few digits. It still reads the rest: escapes, other scripts, long
// numbers.
#include <algorithm>
#include <array>
#include <charconv>
#include <utility>
#include <vector>

#include "base/json.h"

namespace zrv {

namespace {

bool is_digit(char c) {
  return c >= '0' && c <= '9';
}

class Parser {
 public:
  Parser(std::string_view text, int max_depth) : rest_(text), depth_left_(max_depth) {}

  bool parse(Json& out) {
    if (!value(out)) return false;
    skip_space();
    return rest_.empty();
  }

 private:
  using Member = std::pair<std::string, Json>;

  void skip_space() {
    while (!rest_.empty() && (rest_[0] == ' ' || rest_[0] == '\n' || rest_[0] == '\t' || rest_[0] == '\r'))
      rest_.remove_prefix(1);
  }
  bool take(char c) {
    if (rest_.empty() || rest_[0] != c) return false;
    rest_.remove_prefix(1);
    return true;
  }
  bool take_next(char c) {
    skip_space();
    return take(c);
  }
  bool word(std::string_view name, Json meaning, Json& out) {
    if (!rest_.starts_with(name)) return false;
    rest_.remove_prefix(name.size());
    out = std::move(meaning);
    return true;
  }
  bool leave_to_library(std::size_t size, Json& out) {
    out = Json::parse(rest_.substr(0, size), nullptr, false);
    rest_.remove_prefix(size);
    return !out.is_discarded();
  }

  bool value(Json& out) {
    skip_space();
    if (rest_.empty()) return false;
    switch (rest_[0]) {
      case '{':
        return record(out);
      case '[':
        return list(out);
      case '"': {
        std::string text;
        if (!quoted(text)) return false;
        out = std::move(text);
        return true;
      }
      case 't':
        return word("true", true, out);
      case 'f':
        return word("false", false, out);
      case 'n':
        return word("null", nullptr, out);
      default:
        return number(out);
    }
  }

  bool list(Json& out) {
    if (depth_left_-- == 0) return false;
    rest_.remove_prefix(1);
    out = Json::array();
    if (!take_next(']')) {
      do {
        if (!value(out.emplace_back())) return false;
      } while (take_next(','));
      if (!take(']')) return false;
    }
    ++depth_left_;
    return true;
  }

  bool record(Json& out) {
    if (depth_left_-- == 0) return false;
    rest_.remove_prefix(1);
    const std::size_t first = members_.size();
    if (!take_next('}')) {
      do {
        if (!member(first)) return false;
      } while (take_next(','));
      if (!take('}')) return false;
    }
    ++depth_left_;
    out = Json::object();
    auto& items = out.get_ref<Json::object_t&>();
    items.reserve(members_.size() - first);
    for (std::size_t i = first; i < members_.size(); ++i)
      items.emplace_back(std::move(members_[i].first), std::move(members_[i].second));
    members_.resize(first);
    return true;
  }

  // The record's members begin at `first`.
  bool member(std::size_t first) {
    std::string key;
    Json content;
    skip_space();
    if (!quoted(key) || !take_next(':') || !value(content)) return false;
    const auto begin = members_.begin() + static_cast<std::ptrdiff_t>(first);
    const auto same = std::find_if(begin, members_.end(), [&](const Member& m) { return m.first == key; });
    if (same == members_.end()) {
      members_.emplace_back(std::move(key), std::move(content));
    } else {
      same->second = std::move(content);
    }
    return true;
  }

  bool quoted(std::string& out) {
    if (rest_.empty() || rest_[0] != '"') return false;
    const auto plain = [](char c) { return c >= ' ' && c < 127 && c != '"' && c != '\\'; };
    std::size_t end = 1;
    while (end < rest_.size() && plain(rest_[end])) ++end;
    if (end < rest_.size() && rest_[end] == '"') {
      out.assign(rest_, 1, end - 1);
      rest_.remove_prefix(end + 1);
      return true;
    }
    while (end < rest_.size() && rest_[end] != '"') end += rest_[end] == '\\' ? 2 : 1;
    Json text;
    if (end >= rest_.size() || !leave_to_library(end + 1, text)) return false;
    out = std::move(text.get_ref<std::string&>());
    return true;
  }

  bool number(Json& out) {
    // So many digits fit a double, and a power of ten up to 22 is exact: one division rounds correctly.
    constexpr std::size_t MAX_DIGITS = 15;
    constexpr std::array<double, MAX_DIGITS + 1> TENS{1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                      1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    const std::size_t start = rest_[0] == '-' ? 1 : 0;
    std::size_t end = start;
    std::int64_t digits = 0;
    std::size_t point = 0;  // where the fraction begins
    for (; end < rest_.size(); ++end) {
      if (is_digit(rest_[end])) {
        if (end <= start + MAX_DIGITS) digits = 10 * digits + (rest_[end] - '0');
      } else if (rest_[end] == '.' && point == 0) {
        point = end + 1;
      } else {
        break;
      }
    }
    const std::size_t whole = (point > 0 ? point - 1 : end) - start;
    const std::size_t mantissa_end = end;
    end = skip_exponent(end);
    const bool sound =
        whole > 0 && (whole == 1 || rest_[start] != '0') && point < mantissa_end &&
        (end == rest_.size() || std::string_view(",]} \n\r\t").find(rest_[end]) != std::string_view::npos);
    const bool few = end == mantissa_end && end <= start + MAX_DIGITS + 1;
    if (sound && few && point > 0) {
      const double real = static_cast<double>(digits) / TENS[end - point];
      out = start > 0 ? -real : real;
    } else if (sound && few && start > 0) {
      out = -digits;
    } else if (sound && few) {
      out = static_cast<std::uint64_t>(digits);
    } else if (!sound || (point == 0 && end == mantissa_end) || !long_real(rest_.substr(0, end), out)) {
      return leave_to_library(std::min(rest_.find_first_not_of("+-.0123456789eE"), rest_.size()), out);
    }
    rest_.remove_prefix(end);
    return true;
  }

  // Stays at `at` when no whole exponent is there.
  std::size_t skip_exponent(std::size_t at) const {
    if (at >= rest_.size() || (rest_[at] != 'e' && rest_[at] != 'E')) return at;
    const std::size_t sign = at + 1 < rest_.size() && (rest_[at + 1] == '+' || rest_[at + 1] == '-') ? 1 : 0;
    const std::size_t first = at + 1 + sign;
    std::size_t end = first;
    while (end < rest_.size() && is_digit(rest_[end])) ++end;
    return end > first ? end : at;
  }

  static bool long_real([[maybe_unused]] std::string_view text, [[maybe_unused]] Json& out) {
#ifdef __cpp_lib_to_chars  // the browser's library can't read reals with it
    double real = 0.0;
    if (std::from_chars(text.data(), text.data() + text.size(), real).ec == std::errc()) {
      out = real;
      return true;
    }
#endif
    return false;
  }

  std::string_view rest_;
  int depth_left_;
  std::vector<Member> members_;  // of the records that are open
};

}  // namespace

std::optional<Json> parse_json(std::string_view text, int max_depth) {
  std::optional<Json> value(std::in_place);
  if (!Parser(text, max_depth).parse(*value)) value.reset();
  return value;
}

}  // namespace zrv
