#include "engine/ui/containers.h"

#include <algorithm>
#include <utility>

namespace zrv {

void share_room(std::span<RoomShare> all, float room) {
  float shares = 0.0f;
  for (RoomShare& one : all) {
    one.size = one.share > 0.0f ? -1.0f : one.least;
    shares += one.share;
    if (one.share <= 0.0f) room -= one.least;
  }
  // Whoever needs more than its share takes that, and the others share again.
  for (bool settled = false; !settled;) {
    settled = true;
    for (RoomShare& one : all) {
      if (one.size >= 0.0f || one.least <= room * one.share / shares) continue;
      one.size = one.least;
      room -= one.least;
      shares -= one.share;
      settled = false;
      break;
    }
  }
  for (RoomShare& one : all)
    if (one.size < 0.0f) one.size = room * one.share / shares;
}

// --- Box

Box::Box(std::string name, Axis axis) : Control(std::move(name)), axis_(axis) {
  filter = Filter::ignore;
}

void Box::set_pack(Align pack) {
  pack_ = pack;
  content_changed();
}

// The widths of the children that are present, in a row.
std::vector<float> Box::widths(float room) const {
  std::vector<RoomShare> shares;
  for (const Control* child : controls())
    if (taking_part(*child)) shares.push_back({child->min_width(), child->standing().share_x});
  if (!shares.empty()) room -= gap(Look::separation) * static_cast<float>(shares.size() - 1);
  share_room(shares, room);
  std::vector<float> sizes;
  for (const RoomShare& share : shares) sizes.push_back(share.size);
  return sizes;
}

float Box::content_width() const {
  float sum = 0.0f, widest = 0.0f;
  int count = 0;
  for (const Control* child : controls()) {
    if (!taking_part(*child)) continue;
    sum += child->min_width() + (count++ > 0 ? gap(Look::separation) : 0.0f);
    widest = std::max(widest, child->min_width());
  }
  return axis_ == horizontal ? sum : widest;
}

float Box::content_height(float width) const {
  const std::vector<float> row = axis_ == horizontal ? widths(width) : std::vector<float>();
  float sum = 0.0f, highest = 0.0f;
  std::size_t count = 0;
  for (const Control* child : controls()) {
    if (!taking_part(*child)) continue;
    const float height = child->min_height(width_in_slot(*child, row.empty() ? width : row[count]));
    sum += height + (count++ > 0 ? gap(Look::separation) : 0.0f);
    highest = std::max(highest, height);
  }
  return axis_ == vertical ? sum : highest;
}

void Box::on_layout() {
  std::vector<float> sizes;
  const float between = gap(Look::separation);
  if (axis_ == horizontal) {
    sizes = widths(size().x);
  } else {
    std::vector<RoomShare> shares;
    for (const Control* child : controls())
      if (taking_part(*child))
        shares.push_back({child->min_height(width_in_slot(*child, size().x)), child->standing().share_y});
    share_room(shares, size().y - between * static_cast<float>(std::max<std::size_t>(shares.size(), 1) - 1));
    for (const RoomShare& share : shares) sizes.push_back(share.size);
  }
  float used = sizes.empty() ? 0.0f : between * static_cast<float>(sizes.size() - 1);
  for (const float one : sizes) used += one;
  const float spare = std::max(0.0f, (axis_ == horizontal ? size().x : size().y) - used);
  float at = spare * spare_before(pack_);
  std::size_t next = 0;
  for (Control* child : controls()) {
    if (!taking_part(*child)) continue;
    const float length = sizes[next++];
    place(*child,
          axis_ == horizontal ? Rect{{at, 0.0f}, {length, size().y}} : Rect{{0.0f, at}, {size().x, length}});
    at += length + between;
  }
}

// --- Flow

Flow::Flow(std::string name) : Control(std::move(name)) {
  filter = Filter::ignore;
}

template <class Put>
float Flow::lay(float width, const Put& put) const {
  const float between = gap(Look::h_separation);
  std::vector<Control*> line;
  std::vector<RoomShare> shares;
  float used = 0.0f, top = 0.0f;
  const auto end_line = [&] {
    share_room(shares, width - between * static_cast<float>(std::max<std::size_t>(line.size(), 1) - 1));
    float x = 0.0f, highest = 0.0f;
    for (std::size_t i = 0; i < line.size(); ++i) {
      const float high = line[i]->min_height(shares[i].size);
      put(*line[i], Rect{{x, top}, {shares[i].size, high}});
      x += shares[i].size + between;
      highest = std::max(highest, high);
    }
    top += highest;
    line.clear();
    shares.clear();
    used = 0.0f;
  };
  for (Control* child : controls()) {
    if (!taking_part(*child)) continue;
    const float wide = std::min(child->best_width(), width);
    if (!line.empty() && used + wide > width) {
      end_line();
      top += gap(Look::v_separation);
    }
    line.push_back(child);
    shares.push_back({wide, child->standing().share_x});
    used += wide + between;
  }
  end_line();
  return top;
}

float Flow::content_width() const {
  float widest = 0.0f;
  for (const Control* child : controls())
    if (taking_part(*child)) widest = std::max(widest, child->min_width());
  return widest;
}

float Flow::content_height(float width) const {
  return lay(width, [](Control&, const Rect&) {});
}

void Flow::on_layout() {
  lay(size().x, [](Control& child, const Rect& slot) { place(child, slot); });
}

// --- Margin and Panel

Margin::Margin(std::string name, const Insets& insets) : Control(std::move(name)), insets_(insets) {
  filter = Filter::ignore;
}

float Margin::content_width() const {
  float widest = 0.0f;
  for (const Control* child : controls())
    if (taking_part(*child)) widest = std::max(widest, child->min_width());
  return widest + inner().size().x;
}

float Margin::content_height(float width) const {
  float highest = 0.0f;
  for (const Control* child : controls())
    if (taking_part(*child))
      highest = std::max(highest, child->min_height(width_in_slot(*child, width - inner().size().x)));
  return highest + inner().size().y;
}

void Margin::on_layout() {
  const Insets in = inner();
  for (Control* child : controls())
    if (taking_part(*child)) place(*child, {{in.left, in.top}, size() - in.size()});
}

Panel::Panel(std::string name) : Margin(std::move(name)) {
  filter = Filter::stop;
}

Insets Panel::inner() const {
  const Vec2f margin = style().margin;
  return {margin.x, margin.y, margin.x, margin.y};
}

void Panel::on_draw(Canvas& canvas) {
  canvas.box(style(), {{0.0f, 0.0f}, size()});
  Margin::on_draw(canvas);
}

}  // namespace zrv
