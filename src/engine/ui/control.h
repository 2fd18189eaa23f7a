// A rectangle of the interface: what every label, button and panel is, and what screens derive their own
// from. Its parent is another control, up to the UiRoot; children that are no controls are left alone.
//
// A container (containers.h) places its children. Below any other control a child has the place it was given.
// No size is ever smaller than the control's minimum. Places settle in the frame's layout, right before it is
// drawn, or at once with layout_now().
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "engine/scene/node.h"
#include "engine/ui/canvas.h"
#include "engine/ui/theme.h"

namespace zrv {

class UiRoot;

struct Insets {
  float left = 0.0f;
  float top = 0.0f;
  float right = 0.0f;
  float bottom = 0.0f;

  Vec2f size() const { return {left + right, top + bottom}; }
  bool operator==(const Insets&) const = default;
};

// Whether mouse and fingers meet the control.
enum class Filter : std::uint8_t {
  stop,        // all that hits it ends here
  pass,        // what it has no use for goes on to its parent
  ignore,      // they see through it to what lies behind; its children are met all the same
  ignore_all,  // through all that stands in it as well: for what a HUD only shows
};
constexpr bool lets_through(Filter filter) {
  return filter == Filter::ignore || filter == Filter::ignore_all;
}

enum class FocusMode : std::uint8_t { none, click, all };

struct PointerEvent {
  enum class Kind : std::uint8_t {
    down,
    move,
    up,
    cancelled,  // an up that must not activate: hidden, removed, taken over, or the program lost the focus
  };
  static constexpr int MOUSE = -1;
  static constexpr int NOBODY = -2;  // for controls that no pointer holds

  Kind kind;
  int pointer;  // the finger, or MOUSE
  Vec2f at;     // in the control's own coordinates
  Vec2f moved{0.0f};
};

// What a screen reader says about a control, already translated.
struct ControlNotes {
  std::string accessible_name;
  std::string disabled_reason;
};

class Control : public Node {
 public:
  explicit Control(std::string name = {}) : Node(std::move(name)) {}
  std::string_view type_name() const override { return "Control"; }
  // Null outside an interface; nothing can be measured there.
  UiRoot* ui() const { return ui_; }
  Control* parent_control() const { return above_; }
  const std::vector<Control*>& controls() const { return controls_; }

  // --- Place, in the parent's coordinates.
  const Rect& rect() const { return rect_; }
  const Vec2f& size() const { return rect_.size; }
  void set_rect(const Rect& rect);
  void set_position(const Vec2f& at) { set_rect({at, given_.size}); }
  void set_size(const Vec2f& size) { set_rect({given_.at, size}); }
  // These follow the parent's size.
  void fill_parent(const Insets& insets = {}) { anchor(Anchor::full, insets); }
  void fill_bottom(const Insets& insets = {}) { anchor(Anchor::bottom, insets); }  // as high as its minimum
  void centre_in_parent() { anchor(Anchor::centre, {}); }                          // as large as its minimum
  Rect screen_rect() const;                                                        // on the canvas
  Vec2f from_screen(const Vec2f& point) const;

  // The least size, measured at once. The height may depend on the width, as texts wrap.
  Vec2f min_size() const;
  float min_width() const;
  float min_height(float width) const;
  // How wide it stands best where there is room: texts that could wrap on one line.
  float best_width() const { return std::max(min_width(), content_best_width()); }
  void set_min_size(const Vec2f& size);
  // Sets a least size that also leaves room for a finger, on whatever screen: `dp` are density-independent
  // pixels.
  void track_touch_target(const Vec2f& floor = Vec2f(0.0f), const Vec2f& dp = Vec2f(48.0f));

  // How a container places the control: where it stands in its slot, and its share of the room that is to
  // spare, against the others that expand; 0: none.
  void set_align(Align x, Align y);
  void expand_x(float share = 1.0f);
  void expand_y(float share = 1.0f);
  struct Standing {
    Align x = Align::fill;
    Align y = Align::fill;
    float share_x = 0.0f;
    float share_y = 0.0f;
    bool operator==(const Standing&) const = default;
  };
  const Standing& standing() const { return standing_; }

  // Places everything below the control, with what has changed since the last layout.
  void layout_now();

  // --- Appearance. Fading, growing and clipping record nothing anew.
  float opacity = 1.0f;
  float scale = 1.0f;
  Vec2f pivot{0.5f};  // what stays in place when scaled, in parts of the size
  bool clip = false;  // hides what children show outside
  // A control lies above siblings with less, and is hit first as well.
  void set_z(int z);
  int z() const { return z_; }

  // Has on_draw run again before the next frame. Moving a control needs none.
  void queue_redraw() { redraw_ = true; }
  // Draws the control in place of a class of its own.
  std::function<void(Canvas&)> paint;

  void set_theme(ThemePtr theme);
  const ThemePtr& theme() const { return theme_; }
  void set_variation(std::string kind);
  // These override the theme; nothing brings the theme's value back. Setting what is there already costs
  // nothing.
  void set_font(const std::optional<Font>& font);
  void set_text_color(const std::optional<Color>& color, Look::State state = Look::normal);
  void set_outline(const std::optional<Outline>& outline);
  void set_style(const std::optional<StyleBox>& style, Look::State state = Look::normal);
  void set_styles(const std::optional<StyleBox>& style);  // of all states, focus included
  void set_gap(Look::Gap gap, std::optional<Spacing> spacing);
  // The gap is at least `least` units, and so many density-independent pixels that no finger hits two
  // controls.
  void track_touch_gap(Look::Gap gap, float least, float dp = 8.0f) { set_gap(gap, Spacing{least, dp}); }
  Font font() const;
  const Outline& outline() const;
  const Color& text_color(Look::State state = Look::normal) const;
  const StyleBox& style(Look::State state = Look::normal) const;
  float gap(Look::Gap gap) const;
  // A font for text scale 1 that grows with the scale that holds here. One that was set wins.
  void apply_text(const Font& font);
  void apply_text(TextTier tier) { apply_text(Theme::font_for(tier)); }
  // The text scale of the nearest theme, for what grows with the texts beside it.
  float text_scale() const;

  // --- Pointers and focus.
  Filter filter = Filter::stop;
  FocusMode focus_mode = FocusMode::none;
  // A dialogue: while it is on screen, keys reach nothing behind it and move the focus inside it only. To
  // keep pointers from what lies behind, let it cover the canvas.
  bool modal = false;
  std::string tooltip;
  ControlNotes notes;

  virtual bool accepts_focus() const;
  bool has_focus() const;
  // Takes the focus; false when the control accepts none.
  bool grab_focus();

  // Emitted once after a layout, and only when the size really differs.
  Signal<> resized;
  Signal<> min_size_changed;
  Signal<bool> shown_changed;  // its own flag
  Signal<bool> focus_changed;
  Signal<bool> hover_changed;  // the mouse came or left

 protected:
  virtual void on_draw(Canvas& canvas);
  // True when the control has a use for it. Who takes the `down` gets the rest of that pointer's way; fingers
  // whose moves it has no use for may be taken over by a control above.
  virtual bool on_pointer(const PointerEvent&) { return false; }
  // A finger that touched a control below has come that far. True takes it over, as if it had touched this
  // one.
  virtual bool takes_over(const Vec2f& /*way*/) const { return false; }
  // Takes steps of the wheel, away from the user being positive.
  virtual bool on_wheel(float) { return false; }
  // Takes keys and typed text while the control has the focus.
  virtual bool on_key(const InputEvent&) { return false; }
  virtual void on_focus(bool) {}
  virtual void on_hover(bool) {}
  virtual bool takes_text() const { return false; }
  virtual bool meets(const Vec2f& /*at*/) const { return !lets_through(filter); }

  // The name under which themes know the class. Derived classes keep it.
  virtual std::string_view kind() const { return "Control"; }

  // What the contents need. Call content_changed() when the answer may differ.
  virtual float content_width() const { return 0.0f; }
  virtual float content_best_width() const { return 0.0f; }
  virtual float content_height(float /*width*/) const { return 0.0f; }
  void content_changed();
  // Gives the children their places.
  virtual void on_layout();
  // Puts a child into its slot, as the child wants to stand there.
  static void place(Control& child, const Rect& slot);
  // How wide place() makes a child in a slot of that width.
  static float width_in_slot(const Control& child, float slot);
  // Whether the child is shown, and not about to be freed.
  static bool taking_part(const Control& child) { return child.shown() && !child.freeing(); }

  void on_children_changed() final;
  void on_shown(bool shown) final;

 private:
  friend class UiRoot;
  enum class Anchor : std::uint8_t { none, full, bottom, centre };
  // Where a control's own coordinates lie on the canvas.
  struct Frame {
    Vec2f at{0.0f};
    float size = 1.0f;
  };

  void anchor(Anchor anchor, const Insets& insets);
  void settle(const Vec2f& room);
  void put(const Rect& rect);
  void arrange();
  void stale();
  void join(UiRoot* ui);
  void sort_drawn();
  void all_stale();
  void check_themes();
  Frame frame_in(const Frame& parent) const;
  Frame frame() const;
  Vec2f least_size() const;
  Control* hit(const Vec2f& at);
  void record(float pixels_a_unit);
  template <class T, class Pick>
  const T& ask(const Pick& pick) const;
  template <class T, class Pick>
  void set_own(const std::optional<T>& value, const Pick& pick, bool measured);

  UiRoot* ui_ = nullptr;
  Control* above_ = nullptr;
  std::vector<Control*> controls_;  // in the order of the children
  std::vector<Control*> drawn_;     // the same by z

  Rect rect_;
  Rect given_;
  Insets insets_;
  Vec2f own_min_{0.0f};
  Vec2f touch_dp_{0.0f};
  Standing standing_;
  Anchor anchor_ = Anchor::none;
  bool stale_ = true;
  bool redraw_ = true;
  int z_ = 0;

  mutable float min_width_ = -1.0f;  // below 0: not measured
  mutable float min_height_ = -1.0f;
  mutable float min_height_for_ = 0.0f;
  Vec2f told_size_{0.0f};
  Vec2f told_min_{0.0f};

  ThemePtr theme_;
  std::uint32_t theme_revision_ = 0;
  std::string variation_;
  std::optional<Font> growing_font_;
  std::unique_ptr<Look> look_;

  Drawing drawing_;
  float drawn_scale_ = 0.0f;
  int drawn_atlas_ = 0;
};

}  // namespace zrv
