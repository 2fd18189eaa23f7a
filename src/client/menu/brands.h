// The brands that sponsor the block, and the rule for links that lead out of the game.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/rect.h"

namespace zrv {

class Resources;
struct Features;

struct Brand {
  std::string id;
  std::string name;
  std::string slogan;
  std::string url;  // checked; empty when there is no place to go to
  Rect ui_logo;     // pixels of Art/Brands/brand_ui_logos.png
};

// A logo to put on things: a picture and its part, in texture coordinates.
struct BrandLogo {
  std::string sheet;
  Rect uv;
};

// Made once and handed to all who show sponsors.
class BrandCatalogue {
 public:
  // Content/brand-placements.json. The demo edition has no sponsors.
  BrandCatalogue(const Resources& files, const Features& features);
  const std::vector<Brand>& all() const { return brands_; }
  const Brand* find(std::string_view id) const;
  // What the cars of the call-ins wear, one after the other, in all editions. Null for a place without logo.
  const BrandLogo* car_wrap(int turn) const;

 private:
  std::vector<Brand> brands_;
  std::vector<std::optional<BrandLogo>> car_wraps_;
};

// The address when it is an https link to a named host, without port or user and without anything that could
// make it look like another one; else nothing. Ask before you show or open an address that others wrote.
std::string_view safe_destination(std::string_view url);
// Of a safe address: "zorvane.example".
std::string_view destination_domain(std::string_view url);

}  // namespace zrv
