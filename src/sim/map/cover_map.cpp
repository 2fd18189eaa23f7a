#include "sim/map/cover_map.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "base/json.h"
#include "sim/map/map_data.h"

namespace zrv {

namespace {

constexpr double SHIELD_COSINE = 0.2;  // about 78 degrees to either side

std::uint8_t peek_bit(const Json& name) {
  if (name == "over") return ZrvCoverMap::PEEK_OVER;
  if (name == "left") return ZrvCoverMap::PEEK_LEFT;
  if (name == "right") return ZrvCoverMap::PEEK_RIGHT;
  return 0;
}

bool read_facing(const Json& value, Vec3& out) {
  if (!value.is_array() || value.size() != 2) return false;
  const auto x = read_real(value[0], -2.0, 2.0), z = read_real(value[1], -2.0, 2.0);
  if (!x || !z) return false;
  const double length = std::hypot(*x, *z);
  if (std::abs(length - 1.0) > 0.02) return false;
  out = {*x / length, 0.0, *z / length};
  return true;
}

// What of an entry is wrong; empty when nothing is.
std::string_view read_point(const Json& entry, int index, int count, ZrvCoverMap::Point& out) {
  const auto id = read_real(field(entry, "id"), index, index + 1.0);
  const Json &at = field(entry, "p"), &height = field(entry, "h"), &peeks = field(entry, "peek"),
             &links = field(entry, "links");
  if (!id || std::trunc(*id) != index || !ZrvMapData::vec_ok(at) ||
      !read_facing(field(entry, "f"), out.facing))
    return "point";
  if ((height != "low" && height != "high") || !peeks.is_array() || !links.is_array()) return "point";
  out.position = ZrvMapData::vec(at);
  out.low = height == "low";
  for (const Json& name : peeks) {
    const std::uint8_t bit = peek_bit(name);
    if (bit == 0) return "peek";
    out.peeks = static_cast<std::uint8_t>(out.peeks | bit);
  }
  if (out.peeks == 0) return "peek";
  for (const Json& link : links) {
    const auto other = read_whole(link, 0, count - 1);
    if (!other || *other == index) return "link";
  }
  out.entry = static_cast<int>(read_whole(field(entry, "n"), 0, RouteGraph::MAX_NODES - 1).value_or(-1));
  return {};
}

}  // namespace

std::optional<ZrvCoverMap> ZrvCoverMap::parse(const Json& file, std::string& error) {
  const Json& list = field(file, "points");
  if (read_real(field(file, "schema_version"), 1.0, 1.0) != 1.0 || !list.is_array()) {
    error = "schema";
    return std::nullopt;
  }
  if (list.empty() || list.size() > MAX_POINTS) {
    error = "count";
    return std::nullopt;
  }
  ZrvCoverMap map;
  const int count = static_cast<int>(list.size());
  for (int i = 0; i < count; ++i) {
    Point& point = map.points_.emplace_back();
    const std::string_view fault = read_point(list[static_cast<std::size_t>(i)], i, count, point);
    if (!fault.empty()) {
      error = std::string(fault) + " " + std::to_string(i);
      return std::nullopt;
    }
  }
  map.sort_into_cells();
  return map;
}

ZrvCoverMap::Cell ZrvCoverMap::cell_of(const Vec3& at) {
  return {static_cast<int>(std::floor(at.x / CELL)), static_cast<int>(std::floor(at.z / CELL))};
}

void ZrvCoverMap::sort_into_cells() {
  low_ = high_ = cell_of(points_.front().position);
  for (const Point& point : points_) {
    const Cell cell = cell_of(point.position);
    low_ = {std::min(low_.x, cell.x), std::min(low_.z, cell.z)};
    high_ = {std::max(high_.x, cell.x), std::max(high_.z, cell.z)};
  }
  const int cells = (high_.x - low_.x + 1) * rows();
  starts_.assign(static_cast<std::size_t>(cells) + 1, 0);
  std::vector<std::pair<int, int>> placed;  // cell, point
  for (int i = 0; i < size(); ++i) {
    const Cell cell = cell_of(point(i).position);
    placed.emplace_back((cell.x - low_.x) * rows() + cell.z - low_.z, i);
    ++starts_[static_cast<std::size_t>(placed.back().first) + 1];
  }
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  std::ranges::sort(placed);
  for (const auto& [cell, i] : placed) sorted_.push_back(i);
}

template <class See>
void ZrvCoverMap::visit(const Cell& low, const Cell& high, See&& see) const {
  const int first = std::max(low.z, low_.z), last = std::min(high.z, high_.z);
  if (first > last) return;
  for (int x = std::max(low.x, low_.x); x <= std::min(high.x, high_.x); ++x) {
    const int* column = &starts_[static_cast<std::size_t>((x - low_.x) * rows())];
    for (int i = column[first - low_.z]; i < column[last - low_.z + 1]; ++i)
      see(sorted_[static_cast<std::size_t>(i)]);
  }
}

std::vector<int> ZrvCoverMap::near(const Vec3& at, double radius) const {
  const int reach = static_cast<int>(std::ceil(radius / CELL));
  const Cell middle = cell_of(at);
  std::vector<int> found;
  visit({middle.x - reach, middle.z - reach}, {middle.x + reach, middle.z + reach},
        [&](int i) { found.push_back(i); });
  return found;
}

int ZrvCoverMap::nearest(const Vec3& at, double radius, double band) const {
  const Vec3 reach{radius, 0.0, radius};
  double best = radius * radius;
  int found = -1;
  visit(cell_of(at - reach), cell_of(at + reach), [&](int i) {
    const Vec3 way = point(i).position - at;
    const double distance = way.x * way.x + way.z * way.z;
    if (std::abs(way.y) > band || distance > best || (distance == best && (found < 0 || found < i))) return;
    best = distance;
    found = i;
  });
  return found;
}

Vec3 ZrvCoverMap::left_of(int i) const {
  const Vec3& facing = point(i).facing;
  return {facing.z, 0.0, -facing.x};
}

bool ZrvCoverMap::shields(int i, const Vec3& from) const {
  const Vec3 way = from - point(i).position;
  const double length = std::hypot(way.x, way.z);
  return length > 0.1 && way.x * point(i).facing.x + way.z * point(i).facing.z > SHIELD_COSINE * length;
}

}  // namespace zrv
