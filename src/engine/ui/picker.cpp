#include "engine/ui/picker.h"

#include <algorithm>
#include <utility>

#include "engine/ui/containers.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr int LIST_Z = 900;
constexpr float CHOICE_HEIGHT = 48.0f;
constexpr float EDGE = 8.0f;  // between the list and the edge of the safe area

// A sheet below the list that takes every press beside it, and goes with the picker.
class Shield : public Button {
 public:
  explicit Shield(Picker& owner) : Button("PickerList"), owner_(owner) {
    focus_mode = FocusMode::none;
    modal = true;
    set_styles(StyleBox{});
    set_z(LIST_Z);
    fill_parent();
  }

 protected:
  void on_frame(double) override {
    if (!owner_ || !owner_->on_screen()) free_later();
  }

 private:
  NodeRef<Picker> owner_;
};

}  // namespace

Picker::Picker(std::string name, std::vector<std::string> choices)
    : Button(std::move(name), choices.empty() ? std::string() : choices.front(), Form::option),
      choices_(std::move(choices)),
      opening_(pressed.connect([this] { is_open() ? close() : open(); })) {
  set_wrap(Wrap::words);
}

void Picker::choose_quietly(int index) {
  if (index < 0 || index >= static_cast<int>(choices_.size())) return;
  chosen_ = index;
  set_text(choices_[static_cast<std::size_t>(index)]);
}

void Picker::choose(int index) {
  const int before = chosen_;
  choose_quietly(index);
  if (chosen_ != before) changed.emit(chosen_);
}

void Picker::open() {
  if (!ui() || choices_.empty()) return;
  auto& shield = ui()->add<Shield>(*this);
  list_ = NodeRef<Control>(shield);
  for (const Control* above = this; above && !shield.theme(); above = above->parent_control())
    if (above->theme()) shield.set_theme(above->theme());
  auto& panel = shield.add<Panel>("Panel");
  panel.set_variation("PickerList");
  auto& scroll = panel.add<Scroll>("Scroll");
  auto& column = scroll.add<VBox>("Choices");
  column.set_gap(Look::separation, 4.0f);
  presses_.clear();
  presses_.push_back(shield.pressed.connect([this] { close(); }));
  presses_.push_back(ui()->resized.connect([this] { close(); }));  // the phone was turned
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    auto& choice = column.add<Button>(choices_[i], choices_[i]);
    choice.set_min_size({0.0f, CHOICE_HEIGHT});
    choice.set_text_align(Align::start);
    choice.set_font(font());
    presses_.push_back(choice.pressed.connect([this, index = static_cast<int>(i)] {
      close();
      choose(index);
    }));
  }
  const float height = column.min_height(column.min_width()) + 2.0f * panel.style().margin.y;
  panel.set_rect(list_place({panel.min_width(), height}));
  column.controls()[static_cast<std::size_t>(chosen_)]->grab_focus();
}

// The list stands below the button, or above it where there is more room, and clear of notches.
Rect Picker::list_place(const Vec2f& wanted) const {
  const Rect own = screen_rect(), safe = ui()->safe_area();
  const float below = safe.bottom() - own.bottom() - EDGE, above = own.top() - safe.top() - EDGE;
  const bool under = wanted.y <= below || below >= above;
  const Vec2f size{std::max(own.size.x, wanted.x), std::min(wanted.y, under ? below : above)};
  const float left = std::clamp(own.left(), safe.left(), std::max(safe.left(), safe.right() - size.x));
  return {{left, under ? own.bottom() : own.top() - size.y}, size};
}

void Picker::close() {
  if (!list_) return;
  list_->free_later();
  list_ = {};
  grab_focus();
}

}  // namespace zrv
