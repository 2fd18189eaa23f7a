#include "base/utc_time.h"

#include <chrono>
#include <ctime>

namespace zrv {

namespace {

bool is_digit(char c) {
  return c >= '0' && c <= '9';
}

// A '0' in the form stands for any digit.
bool has_form(std::string_view text, std::string_view form) {
  if (text.size() < form.size()) return false;
  for (std::size_t i = 0; i < form.size(); ++i) {
    if (form[i] == '0' ? !is_digit(text[i]) : text[i] != form[i]) return false;
  }
  return true;
}

unsigned number(std::string_view digits) {
  unsigned value = 0;
  for (const char c : digits) value = value * 10 + static_cast<unsigned>(c - '0');
  return value;
}

bool ends_in_utc(std::string_view rest) {
  if (rest.starts_with('.')) {
    std::size_t digits = 1;
    while (digits < rest.size() && is_digit(rest[digits])) ++digits;
    if (digits < 2 || digits > 8) return false;
    rest.remove_prefix(digits);
  }
  return rest == "Z" || rest == "+00:00";
}

}  // namespace

std::optional<std::int64_t> parse_utc(std::string_view text) {
  constexpr std::string_view FORM = "0000-00-00T00:00:00";
  if (!has_form(text, FORM) || !ends_in_utc(text.substr(FORM.size()))) return std::nullopt;
  const auto part = [&](std::size_t at) { return number(text.substr(at, 2)); };
  const unsigned year = number(text.substr(0, 4));
  const std::chrono::year_month_day day{std::chrono::year(static_cast<int>(year)),
                                        std::chrono::month(part(5)), std::chrono::day(part(8))};
  if (year == 0 || !day.ok() || part(11) > 23 || part(14) > 59 || part(17) > 59) return std::nullopt;
  const std::int64_t days = std::chrono::sys_days(day).time_since_epoch().count();
  return ((days * 24 + part(11)) * 60 + part(14)) * 60 + part(17);
}

std::string utc_text(std::int64_t unix_seconds) {
  const auto moment = static_cast<std::time_t>(unix_seconds);
  std::tm parts{};
  gmtime_r(&moment, &parts);
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%SZ", &parts);
  return text;
}

}  // namespace zrv
