#include "tools/match/death_places.h"

#include <algorithm>

namespace zrv {

DeathPlaces::Place DeathPlaces::place_around(const Vec3& middle, const std::vector<Death>& deaths) {
  Place place{.at = middle};
  for (const Death& death : deaths) {
    if (glm::distance(death.at, middle) > RADIUS) continue;
    ++place.deaths;
    place.helpless += death.helpless;
  }
  return place;
}

std::vector<DeathPlaces::Place> DeathPlaces::worst(std::size_t count) const {
  const auto all = static_cast<double>(deaths_.size());
  const auto helpless = static_cast<double>(std::ranges::count(deaths_, true, &Death::helpless));
  const auto weight = [&](const Place& place) {
    return place.deaths / all + (place.helpless > 0 ? place.helpless / helpless : 0.0);
  };
  std::vector<Death> left = deaths_;
  std::vector<Place> places;
  while (places.size() < count && !left.empty()) {
    Place worst = place_around(left.front().at, left);
    for (const Death& death : left) {
      const Place place = place_around(death.at, left);
      if (weight(place) > weight(worst)) worst = place;
    }
    std::erase_if(left, [&](const Death& death) { return glm::distance(death.at, worst.at) <= RADIUS; });
    places.push_back(worst);
  }
  return places;
}

}  // namespace zrv
