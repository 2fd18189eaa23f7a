#include "tools/gallery/controls.h"

#include <string>
#include <utility>
#include <vector>

#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/picker.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

constexpr Color RED = Color::hex(0xff5a4f);
constexpr Color BLUE = Color::hex(0x4fa3ff);
constexpr Color GOLD = Color::hex(0xffc845);

class Page {
 public:
  Page(UiRoot& ui, float text_scale) : ui_(ui), text_scale_(text_scale) {
    ui.set_theme(std::make_shared<Theme>(Theme::standard(text_scale)));
    ui.add<ColorRect>("Back", Color::hex(0x1c222b)).fill_parent();
    auto& scroll = ui.add<Scroll>("Scroll");
    const Rect safe = ui.safe_area();
    scroll.fill_parent({safe.left() + 24, safe.top() + 16, ui.size().x - safe.right() + 12,
                        ui.size().y - safe.bottom() + 16});
    columns_ = &scroll.add<Grid>("Columns", 1);
    columns_->set_gap(Look::h_separation, 24);
    columns_->set_gap(Look::v_separation, 24);
    columns_->set_columns(ui.size().x >= 960 ? 3 : ui.size().x >= 600 * text_scale ? 2 : 1);
  }

  void fill() {
    texts();
    buttons();
    fields();
    values();
    pictures();
    lists();
  }

  // Leaves the controls as fingers and mouse would.
  void hold() const {
    ui_.layout();
    const auto at = [&](const char* name) { return ui_.find<Control>(name)->screen_rect().centre(); };
    ui_.input({.kind = InputEvent::Kind::touch, .device = 1, .pressed = true, .position = at("Held")});
    ui_.input({.kind = InputEvent::Kind::mouse_motion, .position = at("Hover")});
    ui_.find<Control>("Focus")->grab_focus();
    ui_.layout();
  }

 private:
  Font font(float size, float line, bool bold = false, Face face = Face::text) const {
    return {.face = face,
            .size = std::round(size * text_scale_),
            .line = std::round(line * text_scale_),
            .bold = bold};
  }

  Box& card(const std::string& title) {
    auto& panel = columns_->add<Panel>(title);
    panel.expand_x();
    auto& column = panel.add<VBox>("Column");
    column.set_gap(Look::separation, 8);
    auto& head = column.add<Label>("Title", title);
    head.set_font(font(32, 40, false, Face::display));
    return column;
  }

  static Box& row(Control& parent) {
    auto& row = parent.add<HBox>("Row");
    row.set_gap(Look::separation, 8);
    return row;
  }

  void texts() {
    Box& column = card("TEXTS");
    auto& section = column.add<Label>("Section", "Section ♥ ✓ ✕ ◀ ▲ ▶");
    section.set_font(font(24, 32, true));
    section.set_wrap(Wrap::words);
    auto& wrapped = column.add<Label>(
        "Wrapped", "Body text that goes on in the next line at the end of a word, “as written” — 3 × 4.");
    wrapped.set_wrap(Wrap::words);
    auto& cut =
        column.add<Label>("Cut", "A line that is much too long for its place ends with dots, as here");
    cut.set_shorten(true);
    cut.set_font(font(14, 20));
    auto& sides = row(column);
    for (const auto& [text, align] :
         {std::pair("left", Align::start), {"middle", Align::centre}, {"right", Align::end}}) {
      auto& label = sides.add<Label>(text, text);
      label.expand_x();
      label.set_text_align(align, Align::centre);
      label.set_style(StyleBox{.fill = Color::hex(0x2a3038), .radius = 4, .margin = {6, 2}});
    }
    auto& rim = column.add<Label>("Rim", "READY IN 3");
    rim.set_font(font(24, 32, true));
    rim.set_text_color(GOLD);
    rim.set_outline(Outline{{0, 0, 0, 0.85f}, 4});
    rim.set_text_align(Align::centre);
    column.add<RichLine>("Feed").set_runs({{"Marlo", RED, true},
                                           {" dropped ", {}},
                                           {"Quince the Unlikely", BLUE, true},
                                           {" with a shotgun, ", {}},
                                           {"from far away", GOLD, false, true}});
  }

  Button& button(Control& parent, const std::string& text, bool primary = false) {
    auto& button = parent.add<Button>(text, text);
    if (primary) button.set_variation("PrimaryButton");
    return button;
  }

  void buttons() {
    Box& column = card("BUTTONS");
    auto& flow = column.add<Flow>("Flow");
    button(flow, "Normal");
    button(flow, "Hover");
    button(flow, "Held");
    button(flow, "Disabled").set_disabled(true);
    button(flow, "Focus").grab_focus();
    auto& primary = column.add<Flow>("Primary");
    button(primary, "Play", true);
    button(primary, "Not yet", true).set_disabled(true);
    button(column, "A long caption that wraps at the end of a word when it must").set_wrap(Wrap::words);
    auto& choices = column.add<Flow>("Choices");
    for (const char* text : {"Low", "Medium", "High"}) {
      Button& one = button(choices, text);
      one.set_toggle(true);
      one.set_group("quality");
      if (text == std::string_view("Medium")) one.set_on(true);
    }
    column.add<Button>("Music", "Music in menus", Button::Form::check).set_on(true);
    column.add<Button>("Voices", "Voices", Button::Form::check);
    column.add<Button>("Locked", "Not on this device", Button::Form::check).set_disabled(true);
    column.add<Picker>("Kind", std::vector<std::string>{"Fault", "Wish", "Question"});
  }

  void fields() {
    Box& column = card("FIELDS");
    column.add<TextField>("Empty", "Your name");
    column.add<TextField>("Written").set_text("Marlo");
    auto& locked = column.add<TextField>("Locked");
    locked.set_text("Cannot be changed");
    locked.set_editable(false);
    auto& area = column.add<TextArea>("Area", "What happened?");
    area.set_min_size({0, 130 * text_scale_});
    area.set_text(
        "It began at the corner.\nThen everybody ran into the same narrow street, and nobody came out.");
  }

  void values() {
    Box& column = card("VALUES");
    column.add<Slider>("Volume", Slider::Range{0, 100, 5}).set_value(65);
    column.add<Slider>("Least", Slider::Range{0, 1, 0});
    auto& locked = column.add<Slider>("Locked", Slider::Range{0, 10, 1});
    locked.set_value(10);
    locked.set_editable(false);
    for (const float value : {0.0f, 4.0f, 70.0f, 100.0f}) {
      auto& bar = column.add<ProgressBar>("Bar");
      bar.set_min_size({0, value == 70.0f ? 16.0f : 6.0f});
      bar.set_value(value);
    }
    auto& ring = column.add<Control>("Ring");
    ring.set_min_size({64, 64});
    ring.set_align(Align::centre, Align::fill);
    ring.paint = [](Canvas& canvas) {
      canvas.disc({32, 32}, 26, Color::hex(0x2a3038));
      canvas.arc({32, 32}, 28, Canvas::UPWARDS, Canvas::UPWARDS + 4.2f, GOLD, 5);
      canvas.line({24, 32}, {31, 40}, {}, 3);
      canvas.line({31, 40}, {42, 25}, {}, 3);
    };
  }

  static TexturePtr checks() {
    Image image(64, 32, 4);
    for (int y = 0; y < 32; ++y)
      for (int x = 0; x < 64; ++x) {
        const bool light = ((x / 8) + (y / 8)) % 2 == 0;
        std::uint8_t* pixel = image.at(x, y);
        pixel[0] = light ? 240 : 60;
        pixel[1] = static_cast<std::uint8_t>(x * 4);
        pixel[2] = static_cast<std::uint8_t>(y * 8);
        pixel[3] = 255;
      }
    return std::make_shared<Texture>(std::move(image), Texture::Options{}, "checks");
  }

  void pictures() {
    Box& column = card("PICTURES");
    const TexturePtr picture = checks();
    auto& all = row(column);
    for (const auto fit : {Picture::Fit::stretch, Picture::Fit::whole, Picture::Fit::cover}) {
      auto& one = all.add<Picture>("Picture", picture, fit);
      one.set_min_size({60, 80});
      one.expand_x();
    }
    auto& view = column.add<View3D>("View");
    view.set_min_size({0, 150});
    view.add<Vignette>("Vignette", RED).fill_parent();
    Stage& stage = view.stage();
    stage.environment->background = Environment::Background::clear;
    stage.quality.samples = 4;
    stage.add<MeshNode>("Box", box_mesh({1, 1, 1}));
    stage.add<Light>("Sun", Light::Kind::sun).transform = Transform::looking({2, 4, 3}, {0, 0, 0});
    auto& camera = stage.add<Camera>("Camera");
    camera.transform = Transform::looking({1.6f, 1.3f, 2.0f}, {0, 0, 0});
    camera.make_current();
  }

  void lists() {
    Box& column = card("LISTS");
    auto& scroll = column.add<Scroll>("List");
    scroll.set_min_size({0, 150});
    auto& names = scroll.add<VBox>("Names");
    names.set_gap(Look::separation, 4);
    for (int i = 1; i <= 12; ++i) names.add<Label>("Name", "Player " + std::to_string(i));
    scroll.set_offset(60);
    auto& fading = row(column);
    for (const float opacity : {1.0f, 0.6f, 0.3f}) {
      auto& label = fading.add<Label>("Fading", "Fading");
      label.opacity = opacity;
      label.expand_x();
    }
    auto& big = column.add<Label>("Big", "Grown by a quarter");
    big.set_align(Align::centre, Align::fill);
    big.scale = 1.25f;
  }

  UiRoot& ui_;
  float text_scale_;
  Grid* columns_;
};

}  // namespace

void build_controls(UiRoot& ui, float text_scale) {
  Page page(ui, text_scale);
  page.fill();
  page.hold();
}

GalleryPages control_pages() {
  return {{"controls", [](const GallerySet& set) { build_controls(set.ui, set.text_scale); }}};
}

}  // namespace zrv
