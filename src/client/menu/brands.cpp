#include "client/menu/brands.h"

#include <algorithm>
#include <limits>

#include "base/features.h"
#include "base/json.h"
#include "base/resources.h"
#include "base/utf8.h"

namespace zrv {
namespace {

constexpr std::string_view SCHEME = "https://";
constexpr std::size_t MAX_CHARACTERS = 2048;

bool hides_something(char letter) {
  const auto code = static_cast<unsigned char>(letter);
  return code <= 32 || code == 127 || letter == '\\';
}

bool letter_or_digit(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

bool host_valid(std::string_view host) {
  return host.find('.') != host.npos && host.find("..") == host.npos && letter_or_digit(host.front()) &&
         letter_or_digit(host.back()) &&
         std::ranges::all_of(host, [](char c) { return letter_or_digit(c) || c == '.' || c == '-'; });
}

Rect read_rect(const Json& numbers) {
  const auto number = [&](std::size_t i) {
    constexpr double MOST = 1e6;
    return static_cast<float>(i < numbers.size() ? read_real(numbers[i], 0.0, MOST).value_or(0.0) : 0.0);
  };
  return {{number(0), number(1)}, {number(2), number(3)}};
}

std::optional<BrandLogo> read_logo(const Json& brand, const Resources& files) {
  const Json& logo = field(field(brand, "art"), "logo");
  auto sheet = read_text(field(logo, "sheet"));
  const Json& uv = field(logo, "uv");
  if (!sheet || !files.exists(*sheet) || !uv.is_array() || uv.size() != 4) return std::nullopt;
  return BrandLogo{std::move(*sheet), read_rect(uv)};
}

// In the order of "driveby", or all.
std::vector<std::optional<BrandLogo>> read_car_wraps(const Json& placements, const Resources& files) {
  std::vector<std::optional<BrandLogo>> wraps;
  const Json &brands = field(placements, "brands"), &picks = field(placements, "driveby");
  if (!picks.is_array() || picks.empty()) {
    for (const Json& brand : brands) wraps.push_back(read_logo(brand, files));
    return wraps;
  }
  for (const Json& pick : picks) {
    const auto brand = std::ranges::find_if(
        brands, [&](const Json& one) { return pick.is_string() && field(one, "id") == pick; });
    wraps.push_back(brand == brands.end() ? std::nullopt : read_logo(*brand, files));
  }
  return wraps;
}

}  // namespace

BrandCatalogue::BrandCatalogue(const Resources& files, const Features& features) {
  const Json placements = files.read_json("Content/brand-placements.json").value_or(Json());
  const Json& brands = field(placements, "brands");
  if (!brands.is_array()) return;
  car_wraps_ = read_car_wraps(placements, files);
  if (features.brox_demo) return;
  for (const Json& record : brands) {
    const auto words = [&](const char* key) { return read_text(field(record, key)).value_or(""); };
    if (!field(record, "ui_logo").is_array() || words("name").empty()) continue;
    brands_.push_back({.id = words("id"),
                       .name = words("name"),
                       .slogan = words("slogan"),
                       .url = std::string(safe_destination(words("url"))),
                       .ui_logo = read_rect(field(record, "ui_logo"))});
  }
}

const Brand* BrandCatalogue::find(std::string_view id) const {
  const auto found = std::ranges::find(brands_, id, &Brand::id);
  return found == brands_.end() ? nullptr : &*found;
}

const BrandLogo* BrandCatalogue::car_wrap(int turn) const {
  if (car_wraps_.empty()) return nullptr;
  const auto& wrap = car_wraps_[static_cast<std::size_t>(turn) % car_wraps_.size()];
  return wrap ? &*wrap : nullptr;
}

std::string_view destination_domain(std::string_view url) {
  url.remove_prefix(std::min(url.size(), SCHEME.size()));
  return url.substr(0, url.find_first_of("/?#"));
}

std::string_view safe_destination(std::string_view url) {
  const bool safe = url.starts_with(SCHEME) && count_characters(url) <= MAX_CHARACTERS &&
                    std::ranges::none_of(url, hides_something) && host_valid(destination_domain(url));
  return safe ? url : std::string_view();
}

}  // namespace zrv
