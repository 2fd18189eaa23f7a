#include <algorithm>
#include <utility>

#include "engine/ui/containers.h"

namespace zrv {

Grid::Grid(std::string name, int columns) : Control(std::move(name)), columns_(std::max(1, columns)) {
  filter = Filter::ignore;
}

void Grid::set_columns(int columns) {
  columns = std::max(1, columns);
  if (columns == columns_) return;
  columns_ = columns;
  content_changed();
}

// The cells in reading order; the last row may be short.
std::vector<Control*> Grid::cells() const {
  std::vector<Control*> cells;
  for (Control* child : controls())
    if (taking_part(*child)) cells.push_back(child);
  return cells;
}

std::vector<RoomShare> Grid::columns_needed() const {
  const std::vector<Control*> all = cells();
  std::vector<RoomShare> needed(std::min(all.size(), static_cast<std::size_t>(columns_)));
  for (std::size_t i = 0; i < all.size(); ++i) {
    RoomShare& column = needed[i % needed.size()];
    column.least = std::max(column.least, all[i]->min_width());
    column.share = std::max(column.share, all[i]->standing().share_x);
  }
  return needed;
}

std::vector<RoomShare> Grid::rows_needed(const std::vector<RoomShare>& columns) const {
  const std::vector<Control*> all = cells();
  if (all.empty()) return {};
  std::vector<RoomShare> needed((all.size() + columns.size() - 1) / columns.size());
  for (std::size_t i = 0; i < all.size(); ++i) {
    RoomShare& row = needed[i / columns.size()];
    const float width = width_in_slot(*all[i], columns[i % columns.size()].size);
    row.least = std::max(row.least, all[i]->min_height(width));
    row.share = std::max(row.share, all[i]->standing().share_y);
  }
  return needed;
}

float Grid::between(std::size_t count, Look::Gap kind) const {
  return count > 1 ? gap(kind) * static_cast<float>(count - 1) : 0.0f;
}

float Grid::content_width() const {
  const std::vector<RoomShare> columns = columns_needed();
  float width = between(columns.size(), Look::h_separation);
  for (const RoomShare& column : columns) width += column.least;
  return width;
}

float Grid::content_height(float width) const {
  std::vector<RoomShare> columns = columns_needed();
  share_room(columns, width - between(columns.size(), Look::h_separation));
  const std::vector<RoomShare> rows = rows_needed(columns);
  float height = between(rows.size(), Look::v_separation);
  for (const RoomShare& row : rows) height += row.least;
  return height;
}

void Grid::on_layout() {
  std::vector<RoomShare> columns = columns_needed();
  share_room(columns, size().x - between(columns.size(), Look::h_separation));
  std::vector<RoomShare> rows = rows_needed(columns);
  share_room(rows, size().y - between(rows.size(), Look::v_separation));
  const std::vector<Control*> all = cells();
  Vec2f at{0.0f};
  for (std::size_t i = 0; i < all.size(); ++i) {
    const std::size_t column = i % columns.size(), row = i / columns.size();
    if (i > 0 && column == 0) at = {0.0f, at.y + rows[row - 1].size + gap(Look::v_separation)};
    place(*all[i], {at, {columns[column].size, rows[row].size}});
    at.x += columns[column].size + gap(Look::h_separation);
  }
}

}  // namespace zrv
