#include "client/menu/spoken_controls.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>

#include "base/hash.h"
#include "base/names.h"
#include "base/text.h"
#include "base/utf8.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr std::size_t MAX_NAME = ZrvMenuSemantics::MAX_NAME_LENGTH, NUMBERED_NAME = 110, MAX_VALUE = 64;
constexpr std::size_t ID_DIGITS = 24;

std::string first(std::string_view text, std::size_t characters) {
  return std::string(first_characters(text, characters));
}

// What a slider is called that says nothing itself: the label beside it.
std::string label_beside(const Control& control) {
  if (const Control* above = control.parent_control())
    for (const Control* beside : above->controls())
      if (const auto* label = dynamic_cast<const Label*>(beside); label && !label->text().empty())
        return label->text();
  return "Adjustment";
}

std::string shown_value(double value) {
  char text[32];
  std::snprintf(text, sizeof text, "%.2f", value);
  return text;
}

double fraction_of(const Slider& slider) {
  const Slider::Range& range = slider.range();
  return range.high > range.low
             ? std::clamp((slider.value() - range.low) / (range.high - range.low), 0.0, 1.0)
             : 0.0;
}

// The control without its place and id. The name is empty for what has nothing to say.
SpokenControl read(Control& control) {
  SpokenControl read{.control = control};
  MenuNode& node = read.node;
  if (const auto* button = dynamic_cast<const Button*>(&control)) {
    node.role = button->is_toggle() ? MenuRole::checkbox : MenuRole::button;
    node.name = button->text().empty() ? control.tooltip : button->text();
    node.enabled = !button->disabled();
    node.selected = button->is_toggle() && button->on();
  } else if (const auto* slider = dynamic_cast<const Slider*>(&control)) {
    node.role = MenuRole::slider;
    node.name = control.tooltip.empty() ? label_beside(control) : control.tooltip;
    node.value = shown_value(slider->value());
    node.enabled = slider->editable();
    read.fraction = fraction_of(*slider);
  } else if (const auto* field = dynamic_cast<const TextField*>(&control)) {
    node.role = MenuRole::textbox;
    node.name = field->placeholder().empty() ? "Text entry" : field->placeholder();
    node.value = first(field->text(), MAX_VALUE);
    node.enabled = field->editable();
  } else if (const auto* label = dynamic_cast<const Label*>(&control)) {
    node.name = label->text();
  } else if (const auto* line = dynamic_cast<const RichLine*>(&control)) {
    for (const RichLine::Run& run : line->runs()) node.name += run.text;
  }
  if (!control.notes.accessible_name.empty()) node.name = control.notes.accessible_name;
  std::string reason = control.notes.disabled_reason;
  if (!node.enabled && reason.empty()) reason = control.tooltip;
  if (!node.enabled && reason.empty()) reason = "Unavailable right now";
  node.disabled_reason = first(reason, MAX_NAME);
  return read;
}

std::string in_one_line(std::string_view text) {
  std::string line;
  for (const char c : text) line += c == '\n' ? std::string(" · ") : std::string(1, c);
  return line;
}

// Cuts a text into pieces that are no longer than names may be, between words where there are any.
std::vector<std::string> pieces(std::string_view text) {
  std::vector<std::string> all;
  while (count_characters(text) > MAX_NAME) {
    const std::string_view most = first_characters(text, MAX_NAME);
    const std::size_t space = most.rfind(' ');
    const std::size_t end = space == most.npos || space == 0 ? most.size() : space;
    all.emplace_back(trimmed(text.substr(0, end)));
    text = trimmed(text.substr(end));
  }
  if (!text.empty() || all.empty()) all.emplace_back(text);
  return all;
}

class Reader {
 public:
  explicit Reader(const UiRoot& ui) : pixels_a_unit_(ui.pixels_a_unit()) {}

  // `way` is the control's place in the tree, `seen` what the ones above leave to be seen.
  void visit(Control& control, const std::string& way, Rect seen) {
    if (!control.shown() || control.freeing()) return;
    const Rect visible = control.screen_rect().meet(seen);
    if (!visible.empty()) add(read(control), way, in_pixels(visible));
    if (control.clip) seen = visible;
    int place = 0;
    for (Control* below : control.controls())
      visit(*below, way + "/" + std::string(below->type_name()) + ":" + std::to_string(place++), seen);
  }

  std::vector<SpokenControl> all;

 private:
  // Whole pixels, so that no rounding puts anything beyond the edge of the screen.
  Rect in_pixels(const Rect& area) const {
    const Vec2f from = glm::floor(area.at * pixels_a_unit_);
    return {from, glm::max(glm::floor((area.at + area.size) * pixels_a_unit_) - from, Vec2f(1.0f))};
  }

  void add(SpokenControl spoken, const std::string& way, const Rect& bounds) {
    if (spoken.node.name.empty()) return;
    spoken.node.bounds = bounds;
    std::string piece_of = way;
    for (const std::string& name : pieces(in_one_line(spoken.node.name))) {
      spoken.node.name = name;
      add_piece(spoken, piece_of);
      piece_of += "+";
      spoken = {.control = spoken.control, .node = {.bounds = bounds}};
    }
  }

  void add_piece(SpokenControl spoken, const std::string& way) {
    MenuNode& node = spoken.node;
    const std::string kind(text(node.role));
    node.id = "node_" + sha256_hex(way + ":" + kind + ":" + node.name).substr(0, ID_DIGITS);
    const int count = ++names_[node.name];
    if (count > 1) node.name = first(node.name, NUMBERED_NAME) + " " + std::to_string(count);
    all.push_back(std::move(spoken));
  }

  const float pixels_a_unit_;
  std::map<std::string, int> names_;
};

}  // namespace

std::vector<SpokenControl> spoken_controls(Control& from) {
  const UiRoot* ui = from.ui();
  if (!ui || !from.on_screen()) return {};
  Rect seen{{0.0f, 0.0f}, ui->size()};
  for (const Control* above = from.parent_control(); above; above = above->parent_control())
    if (above->clip) seen = seen.meet(above->screen_rect());
  Reader reader(*ui);
  reader.visit(from, "", seen);
  return std::move(reader.all);
}

}  // namespace zrv
