#include "engine/ui/text_field.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/utf8.h"
#include "engine/input/events.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr float CARET = 2.0f;  // width

}  // namespace

TextField::TextField(std::string name, std::string placeholder)
    : TextField(std::move(name), std::move(placeholder), Wrap::none) {}

TextField::TextField(std::string name, std::string placeholder, Wrap wrap)
    : Control(std::move(name)), placeholder_(std::move(placeholder)), wrap_(wrap) {
  focus_mode = FocusMode::all;
  clip = true;
  edit_.line_feeds = wrap != Wrap::none;
}

void TextField::set_text(std::string_view text) {
  if (text == edit_.text()) return;
  edit_.set_text(text);
  edited(false);
}

void TextField::select_all() {
  edit_.select_all();
  edited(false);
}

void TextField::set_limit(int characters) {
  edit_.limit = static_cast<std::size_t>(std::max(0, characters));
}

void TextField::set_editable(bool editable) {
  editable_ = editable;
  queue_redraw();
}

// Receivers get a copy of the text, as they may set another one.
void TextField::edited(bool text_changed) {
  queue_redraw();
  if (text_changed) changed.emit(std::string(edit_.text()));
}

// --- Keys

bool TextField::on_key(const InputEvent& event) {
  if (!editable_) return event.code < Key::escape;  // what is typed meant this field, and nothing else
  if (event.kind == InputEvent::Kind::text) {
    edited(edit_.insert(event.text));
    return true;
  }
  // Characters arrive as text as well, so their keys mean nothing more.
  if (event.code < Key::escape) {
    if (event.ctrl && event.pressed) on_shortcut(event.code);
    return true;
  }
  // A key that is held down doesn't lead out of the field.
  return event.pressed && (on_command(event.code, event.shift) || event.repeat);
}

bool TextField::on_command(int key, bool select) {
  const bool several = wrap_ != Wrap::none;
  const std::size_t caret = edit_.caret();
  switch (key) {
    case Key::left:
      edit_.move_by(-1, select);
      break;
    case Key::right:
      edit_.move_by(1, select);
      break;
    case Key::home:
      edit_.move_to(0, select);
      break;
    case Key::end:
      edit_.move_to(edit_.text().size(), select);
      break;
    case Key::backspace:
      edited(edit_.erase_before());
      return true;
    case Key::remove:
      edited(edit_.erase_after());
      return true;
    case Key::up:
    case Key::down:
      if (!several) return false;
      move_line(key == Key::up ? -1 : 1, select);
      if (!select && edit_.caret() == caret) return false;  // on to the next control
      break;
    case Key::enter:
      if (several) {
        edited(edit_.insert("\n"));
      } else {
        submitted.emit(std::string(edit_.text()));
      }
      return true;
    default:
      return false;
  }
  edited(false);
  return true;
}

// By what is printed on the key: other keyboards have their A, C, V and X elsewhere.
void TextField::on_shortcut(int key) {
  Window* window = ui()->window();
  const std::string letter = window ? window->input().key_name(key) : Key::name(key);
  const bool cut = letter == "X";
  if (letter == "A") {
    select_all();
  } else if (letter == "C" || cut) {
    if (edit_.selected().empty()) return;
    if (window) window->set_clipboard(std::string(edit_.selected()));
    if (cut) edited(edit_.erase_before());
  } else if (letter == "V") {
    if (window) edited(edit_.insert(window->clipboard()));
  }
}

// --- Where letters stand

// A single line stands in the middle of a high field.
Rect TextField::inner() const {
  Vec2f margin = style().margin;
  if (wrap_ == Wrap::none)
    margin.y = std::max(margin.y, std::floor(0.5f * (size().y - ui()->fonts().line_height(font()))));
  return {margin, size() - 2.0f * margin};
}

std::vector<TextLine> TextField::lines() const {
  std::vector<TextLine> lines = ui()->fonts().lines(font(), edit_.text(), inner().size.x, wrap_);
  const std::string& text = edit_.text();
  if (lines.empty()) lines.push_back({std::string_view(text).substr(0, 0), 0.0f});
  return lines;
}

TextField::Spot TextField::spot(const std::vector<TextLine>& lines, std::size_t place) const {
  const char* at = edit_.text().data() + place;
  std::size_t line = 0;
  while (line + 1 < lines.size() && lines[line + 1].text.data() <= at) ++line;
  const std::string_view shown = lines[line].text;
  const auto letters = static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, at - shown.data()));
  return {line, ui()->fonts().width(font(), shown.substr(0, std::min(letters, shown.size())))};
}

std::size_t TextField::place_at(const std::vector<TextLine>& lines, std::size_t line, float x) const {
  const std::string_view shown = lines[line].text;
  const auto start = static_cast<std::size_t>(shown.data() - edit_.text().data());
  std::size_t best = 0;
  float nearest = std::abs(x);
  for (std::size_t i = 1; i <= shown.size(); ++i) {
    if (i < shown.size() && !starts_character(shown[i])) continue;
    const float away = std::abs(ui()->fonts().width(font(), shown.substr(0, i)) - x);
    if (away < nearest) {
      nearest = away;
      best = i;
    }
  }
  return start + best;
}

std::size_t TextField::place_under(const Vec2f& at) const {
  const std::vector<TextLine> all = lines();
  const Vec2f own = at - inner().at + scrolled_;
  const float line = wrap_ == Wrap::none ? 0.0f : std::floor(own.y / ui()->fonts().line_height(font()));
  const auto last = static_cast<float>(all.size() - 1);
  return place_at(all, static_cast<std::size_t>(std::clamp(line, 0.0f, last)), own.x);
}

void TextField::move_line(int by, bool select) {
  const std::vector<TextLine> all = lines();
  const Spot now = spot(all, edit_.caret());
  const int line = static_cast<int>(now.line) + by;
  if (line < 0) return edit_.move_to(0, select);
  if (line >= static_cast<int>(all.size())) return edit_.move_to(edit_.text().size(), select);
  edit_.move_to(place_at(all, static_cast<std::size_t>(line), now.x), select);
}

// Scrolls to the caret only as the field is drawn, so that a finger meets the letters that it saw.
void TextField::follow_caret(const std::vector<TextLine>& all) {
  if (!has_focus()) {
    scrolled_ = Vec2f(0.0f);
    return;
  }
  const Vec2f room = glm::max(inner().size, Vec2f(1.0f));
  const float line_height = ui()->fonts().line_height(font());
  const Spot caret = spot(all, edit_.caret());
  const auto follow = [](float now, float from, float to, float length, float room_along) {
    const float shown = std::clamp(now, std::max(0.0f, to - room_along), std::max(from, 0.0f));
    return std::min(shown, std::max(0.0f, length - room_along));
  };
  const float top = static_cast<float>(caret.line) * line_height;
  if (wrap_ == Wrap::none) {
    scrolled_.x = follow(scrolled_.x, caret.x, caret.x + CARET, all[0].width + CARET, room.x);
  } else {
    const float length = static_cast<float>(all.size()) * line_height;
    scrolled_.y = follow(scrolled_.y, top, top + line_height, length, room.y);
  }
}

// --- Pointer and appearance

bool TextField::on_pointer(const PointerEvent& event) {
  using Kind = PointerEvent::Kind;
  if (!editable_ || event.kind == Kind::up) return false;
  if (event.kind == Kind::cancelled)
    edit_.move_to(edit_.caret());  // nothing stays selected where a finger only scrolled the page
  else
    edit_.move_to(place_under(event.at), event.kind == Kind::move);
  edited(false);
  return event.pointer == PointerEvent::MOUSE;
}

void TextField::on_hover(bool hovered) {
  hovered_ = hovered;
  queue_redraw();
}

float TextField::content_width() const {
  return 2.0f * style().margin.x + 48.0f;
}

float TextField::content_height(float) const {
  return 2.0f * style().margin.y + (ui() ? ui()->fonts().line_height(font()) : 0.0f);
}

void TextField::draw_selection(Canvas& canvas, const std::vector<TextLine>& all) const {
  const Spot from = spot(all, edit_.selection_start()), to = spot(all, edit_.selection_end());
  const float height = canvas.fonts().line_height(font());
  const Vec2f origin = inner().at - scrolled_;
  for (std::size_t line = from.line; line <= to.line; ++line) {
    const float left = line == from.line ? from.x : 0.0f, right = line == to.line ? to.x : all[line].width;
    canvas.rect({origin + Vec2f(left, static_cast<float>(line) * height), {right - left, height}},
                Color::hex(0xffc845, 0.35f));
  }
}

void TextField::on_draw(Canvas& canvas) {
  StyleBox box = style(!editable_ ? Look::disabled : hovered_ ? Look::hover : Look::normal);
  const Rect whole{{0.0f, 0.0f}, size()};
  canvas.box(box, whole);
  const TextLook look{font(), text_color(editable_ ? Look::normal : Look::disabled), {}};
  if (edit_.text().empty())
    draw_text(canvas, inner(), placeholder_, {look.font, look.color.alpha(0.55f), {}},
              {.wrap = wrap_, .shorten = wrap_ == Wrap::none});
  draw_written(canvas, look);
  // The border is drawn once more, over what is too long for the field.
  box.fill.a = 0.0f;
  canvas.box(box, whole);
  Control::on_draw(canvas);
}

void TextField::draw_written(Canvas& canvas, const TextLook& look) {
  const std::vector<TextLine> all = lines();
  follow_caret(all);
  const float height = canvas.fonts().line_height(look.font);
  const Vec2f origin = inner().at - scrolled_;
  if (has_focus() && !edit_.selected().empty()) draw_selection(canvas, all);
  for (std::size_t i = 0; i < all.size(); ++i)
    canvas.text(origin + Vec2f(0.0f, static_cast<float>(i) * height + canvas.fonts().ascent(look.font)),
                all[i].text, look.font, look.color);
  if (!has_focus()) return;
  const Spot caret = spot(all, edit_.caret());
  canvas.rect(
      {origin + Vec2f(caret.x, static_cast<float>(caret.line) * height + 2.0f), {CARET, height - 4.0f}},
      look.color);
}

}  // namespace zrv
