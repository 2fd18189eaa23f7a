// Controls that place their children: in a row or column, in a grid, line after line, inside margins.
// Hidden children take no room.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/ui/control.h"

namespace zrv {

// Divides room among neighbours: each has at least its least size, what is spare goes to those with a share.
struct RoomShare {
  float least = 0.0f;
  float share = 0.0f;
  float size = 0.0f;  // the answer
};
void share_room(std::span<RoomShare> all, float room);

// What a column and a row have in common. Gaps between the children are the look's:
// set_gap(Look::separation, 8).
class Box : public Control {
 public:
  std::string_view type_name() const override { return axis_ == vertical ? "VBox" : "HBox"; }
  // Where the children stand when none of them expands.
  void set_pack(Align pack);

 protected:
  enum Axis : std::uint8_t { horizontal, vertical };
  Box(std::string name, Axis axis);
  std::string_view kind() const override { return axis_ == vertical ? "VBox" : "HBox"; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_layout() override;

 private:
  std::vector<float> widths(float room) const;

  Axis axis_;
  Align pack_ = Align::start;
};

class VBox : public Box {
 public:
  explicit VBox(std::string name = {}) : Box(std::move(name), vertical) {}
};
class HBox : public Box {
 public:
  explicit HBox(std::string name = {}) : Box(std::move(name), horizontal) {}
};

// Gaps: Look::h_separation and Look::v_separation. A column or row expands when one of its children does.
class Grid : public Control {
 public:
  Grid(std::string name, int columns);
  std::string_view type_name() const override { return "Grid"; }
  void set_columns(int columns);
  int columns() const { return columns_; }

 protected:
  std::string_view kind() const override { return "Grid"; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_layout() override;

 private:
  std::vector<Control*> cells() const;
  std::vector<RoomShare> columns_needed() const;
  std::vector<RoomShare> rows_needed(const std::vector<RoomShare>& columns) const;
  float between(std::size_t count, Look::Gap kind) const;

  int columns_;
};

// A row that goes on in the next line when it is full; only what is wider than a whole line wraps. Gaps as in
// a grid; in each line, what is spare goes to those that expand.
class Flow : public Control {
 public:
  explicit Flow(std::string name = {});
  std::string_view type_name() const override { return "Flow"; }

 protected:
  std::string_view kind() const override { return "Flow"; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_layout() override;

 private:
  template <class Put>
  float lay(float width, const Put& put) const;
};

// Keeps its children away from its edges.
class Margin : public Control {
 public:
  explicit Margin(std::string name = {}, const Insets& insets = {});
  std::string_view type_name() const override { return "Margin"; }

 protected:
  std::string_view kind() const override { return "Margin"; }
  virtual Insets inner() const { return insets_; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_layout() override;

 private:
  Insets insets_;
};

// Draws its style behind its children and keeps the style's margin.
class Panel : public Margin {
 public:
  explicit Panel(std::string name = {});
  std::string_view type_name() const override { return "Panel"; }

 protected:
  std::string_view kind() const override { return "Panel"; }
  Insets inner() const override;
  void on_draw(Canvas& canvas) override;
};

}  // namespace zrv
