#include "client/shop/cosmetics/avatar_creator.h"

#include <algorithm>
#include <span>

#include "client/menu/move_with_focus.h"
#include "client/people/avatar_from_photo.h"
#include "client/settings/live_presentation.h"
#include "client/shop/cosmetics/photo.h"
#include "client/shop/cosmetics/posed_body.h"
#include "client/shop/cosmetics/showcase.h"
#include "client/shop/cosmetics/studio_light.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"

namespace zrv {

struct ZrvAvatarCreator::Row {
  std::string_view title;
  Field field;
  std::span<const std::string_view> values;
  std::span<const std::string_view> labels{};  // none: the values are colours
};

namespace {

constexpr Color NIGHT{0.03f, 0.035f, 0.05f, 0.97f};
constexpr float VIEW_SHARE = 0.9f;  // of the width, against the rows' 1
constexpr float TURNS = 0.5f;       // radians a second
constexpr Vec2f OPTION{56.0f, 52.0f};
constexpr float GAP = 10.0f;
constexpr float SWATCH = 48.0f;
constexpr float ACTION_HEIGHT = 56.0f;

constexpr std::string_view BODY_NAMES[] = {"Brick", "Rico",  "Dre",  "Kade", "Mack",
                                           "Trey",  "Vince", "Jade", "Nova"};
constexpr std::string_view HAIR_NAMES[] = {"Short", "Fade",   "Braids",     "Bald",
                                           "Afro",  "Dreads", "Long dreads"};
constexpr std::string_view FACE_NAMES[] = {"Clean", "Goatee", "Beard"};
constexpr std::string_view EXTRA_NAMES[] = {"None", "Chain", "Glasses", "Cap"};
constexpr std::string_view SKINS[] = {"#f1c27d", "#e0ac69", "#c68642", "#a0662f",
                                      "#8d5524", "#6b3e26", "#4a2c1d", "#2d1b12"};
constexpr std::string_view HAIRS[] = {"#0f0d0c", "#2b1d14", "#4b2e1a", "#7a4b26",
                                      "#b0813e", "#d9c27a", "#8a8a8a", "#b3121b"};
constexpr std::string_view CLOTHES[] = {"#b3121b", "#1b3fb3", "#111317", "#f2f2f2", "#2f5d2f",
                                        "#ffc845", "#5b2a86", "#ff6a1a", "#3a3a3a", "#1f2a44"};

void add_lamp(Stage& stage, const char* name, const Vec3f& at, const Color& color, float energy) {
  auto& lamp = stage.add<Light>(name, Light::Kind::omni);
  lamp.set_position(at);
  lamp.color = color;
  lamp.energy = energy;
  lamp.range = 4.0f;
}

// A dark plate with a shining edge.
void add_floor(Stage& stage) {
  constexpr float RADIUS = 0.8f, HEIGHT = 0.04f;
  const MaterialPtr plate = plain_material({0.12f, 0.1f, 0.14f}, 0.2f, 0.45f);
  plate->receives_shadow = false;
  const MaterialPtr edge = plain_material({0.1f, 0.08f, 0.03f});
  edge->emission = {1.0f, 0.78f, 0.27f};
  edge->emission_energy = 1.1f;
  stage.add<MeshNode>("Floor", cylinder_mesh(RADIUS, RADIUS, HEIGHT, 64), plate)
      .set_position({0.0f, -0.5f * HEIGHT, 0.0f});
  stage.add<MeshNode>("Edge", torus_mesh(RADIUS - 0.004f, RADIUS + 0.008f, 64, 6), edge);
  stage.add<MeshNode>("ShadowCatcher", cylinder_mesh(RADIUS, RADIUS, 0.004f, 64), studio_ground());
}

void light_stage(Stage& stage) {
  Environment& air = *stage.environment;
  air.background = Environment::Background::clear;
  air.ambient_color = {0.6f, 0.55f, 0.7f};
  air.ambient_energy = 0.6f;
  air.exposure = 0.65f;  // or fair skin and hair would be white
  mirror_studio(air);
  air.reflection_energy = 0.5f;
  stage.quality.samples = 2;
  stage.quality.shadow_distance = BODY_SHADOWS;
  auto& key = stage.add<Light>("Key", Light::Kind::sun);
  key.set_rotation(0.7f, -0.6f);
  key.energy = 1.4f;
  key.shadows = true;
  add_lamp(stage, "Rim", {-1.2f, 1.8f, -1.2f}, {1.0f, 0.3f, 0.25f}, 2.0f);
  add_lamp(stage, "Fill", {1.4f, 1.4f, 1.0f}, {0.4f, 0.6f, 1.0f}, 1.2f);
  add_floor(stage);
  auto& camera = stage.add<Camera>("Camera");
  camera.set_position({0.0f, 1.14f, 3.1f});  // all of him, from his shoes to his hair
  camera.set_rotation(0.0f, -0.08f);
  camera.fov = 40.0f;
  camera.make_current();
}

}  // namespace

ZrvAvatarCreator::ZrvAvatarCreator(const ScreenKit& kit, Avatar initial, std::string avatar_page,
                                   Random chance, Renderer* renderer)
    : MenuScreen(kit),
      Control("AvatarCreator"),
      look_(ZrvRules::avatar_valid(initial) ? std::move(initial) : ZrvAvatarFromPhoto::default_look()),
      avatar_page_(std::move(avatar_page)),
      chance_(chance),
      renderer_(renderer) {
  fill_parent();
}

void ZrvAvatarCreator::on_ready() {
  add<ColorRect>("Ground", NIGHT).fill_parent();
  auto& split = add<Showcase>("Split", VIEW_SHARE);
  auto& place = split.add<Control>("PreviewStage");
  auto& backdrop = place.add<Picture>("Backdrop", backdrop_texture());
  backdrop.set_tint({0.78f, 0.66f, 1.0f});
  backdrop.fill_parent();
  auto& view = place.add<View3D>("Preview");
  view.fill_parent();
  first_look_.emplace(view, renderer_);
  light_stage(view.stage());
  body_ = &view.stage().add<PosedBody>("Body", services_.assets);
  auto& column = split.add<VBox>("Column");
  column.set_gap(Look::separation, GAP);
  add_controls(column);
  add_rows();
  const auto arrange = [this, &column] {
    const bool low = Showcase::low(*ui());
    Control& above = low ? *rows_->parent_control() : column;
    move_with_focus(*head_, above);
    head_->move_to_index(0);
    Control& tools = *head_->find<Control>("Tools");
    tools.show();
    int index = 0;
    for (const char* name : {"Action_From photo", "Action_Randomize"}) {
      auto& tool = *column.find<Control>(name);
      move_with_focus(tool, low ? tools : *column.find<Control>("Actions"));
      tool.move_to_index(index++);
    }
    tools.show(low);
  };
  arrange();
  hear(frame_.laid_out, arrange);
  rebuild_preview();
}

// On low screens all but the ways out scrolls along with the rows.
void ZrvAvatarCreator::add_controls(Box& column) {
  head_ = &column.add<VBox>("Head");
  head_->set_gap(Look::separation, GAP);
  auto& title = head_->add<Label>("Title", "MAKE YOUR GANGSTER", TextTier::title);
  title.apply_text(Font{.face = Face::display, .size = 36.0f});
  title.set_text_color(Theme::GOLD);
  title.set_wrap(Wrap::words);
  status_ = &head_->add<Label>("Status",
                               "Pick a look or build one from a photo. Your photo never leaves this phone.",
                               TextTier::metadata);
  status_->set_wrap(Wrap::words);
  auto& tools = head_->add<Flow>("Tools");
  tools.track_touch_gap(Look::h_separation, 12.0f);
  tools.track_touch_gap(Look::v_separation, 8.0f);
  auto& scroll = column.add<Scroll>("Scroll");
  scroll.expand_y();
  auto& scrolled = scroll.add<VBox>("Scrolled");
  scrolled.set_gap(Look::separation, GAP);
  rows_ = &scrolled.add<VBox>("Rows");
  rows_->set_gap(Look::separation, 12.0f);

  auto& bar = column.add<Flow>("Actions");
  bar.track_touch_gap(Look::h_separation, 12.0f);
  bar.track_touch_gap(Look::v_separation, 8.0f);
  const auto action = [&](const char* text, ScreenFrame::Action act, bool primary = false) -> Button& {
    Button& button = frame_.button(bar, text, std::move(act), primary);
    button.set_wrap(Wrap::none);
    button.track_touch_target({0.0f, ACTION_HEIGHT});
    button.expand_x();
    return button;
  };
  action("From photo", [this] { pick_photo(); });
  action("Randomize", [this] { randomize_look(); });
  mark_way_back(action("Back", [this] { cancelled.emit(); }));
  action("Save look", [this] { finished.emit(look_); }, true).grab_focus();
}

void ZrvAvatarCreator::add_rows() {
  const Row rows[] = {{"Body", &Avatar::base, ZrvRules::AVATAR_BASES, BODY_NAMES},
                      {"Skin", &Avatar::skin, SKINS},
                      {"Hair color", &Avatar::hair, HAIRS},
                      {"Hair", &Avatar::hair_style, ZrvRules::HAIR_STYLES, HAIR_NAMES},
                      {"Face", &Avatar::facial_hair, ZrvRules::FACIAL_HAIR, FACE_NAMES},
                      {"Top", &Avatar::top, CLOTHES},
                      {"Pants", &Avatar::bottom, CLOTHES},
                      {"Extra", &Avatar::accessory, ZrvRules::ACCESSORIES, EXTRA_NAMES}};
  for (const Row& row : rows) {
    auto& box = rows_->add<VBox>("Row_" + std::string(row.title));
    box.set_gap(Look::separation, 6.0f);
    box.add<Label>("Title", std::string(row.title), TextTier::body);
    auto& flow = box.add<Flow>("Choices");
    flow.expand_x();
    flow.track_touch_gap(Look::h_separation, 8.0f);
    flow.track_touch_gap(Look::v_separation, 8.0f);
    row.labels.empty() ? add_swatches(flow, row) : add_options(flow, row);
  }
}

void ZrvAvatarCreator::add_options(Control& row, const Row& options) {
  for (std::size_t i = 0; i < options.values.size(); ++i) {
    auto& button =
        row.add<Button>("Choose_" + std::string(options.values[i]), std::string(options.labels[i]));
    button.track_touch_target(OPTION);
    button.set_toggle(true);
    button.set_group("avatar_" + std::string(options.title));
    button.set_on_quietly(look_.*options.field == options.values[i]);
    button.notes.accessible_name = std::string(options.title) + " · " + button.text();
    button.hear(button.pressed, [this, field = options.field, value = options.values[i]] {
      frame_.play_ui_sound("ui_click");
      look_.*field = value;
      rebuild_preview();
    });
  }
}

void ZrvAvatarCreator::add_swatches(Control& row, const Row& swatches) {
  for (const std::string_view color : swatches.values) {
    auto& button = row.add<Button>("Swatch_" + std::string(color));
    button.track_touch_target(Vec2f(SWATCH));
    const StyleBox disc{.fill = color_from(color).value_or(Color{}),
                        .border = {1.0f, 1.0f, 1.0f, 0.25f},
                        .border_width = 3.0f,
                        .radius = SWATCH * 0.5f};
    for (const Look::State state : {Look::normal, Look::hover, Look::pressed}) button.set_style(disc, state);
    button.tooltip = color;
    button.notes.accessible_name = std::string(swatches.title) + " · " + std::string(color);
    button.hear(button.pressed, [this, field = swatches.field, color] {
      frame_.play_ui_sound("ui_click");
      look_.*field = color;
      rebuild_preview();
    });
  }
}

void ZrvAvatarCreator::rebuild_preview() {
  body_->wear(look_);
}

void ZrvAvatarCreator::take(Avatar look) {
  look_ = std::move(look);
  rows_->drop_children();
  add_rows();
  rebuild_preview();
}

void ZrvAvatarCreator::randomize_look() {
  const auto any = [this](std::span<const std::string_view> values) {
    return std::string(values[static_cast<std::size_t>(chance_.whole(0, std::ssize(values) - 1))]);
  };
  Avatar look;
  look.base = any(ZrvRules::AVATAR_BASES);
  look.skin = any(SKINS);
  look.hair = any(HAIRS);
  look.hair_style = any(ZrvRules::HAIR_STYLES);
  look.facial_hair = any(ZrvRules::FACIAL_HAIR);
  look.top = any(CLOTHES);
  look.bottom = any(CLOTHES);
  look.accessory = any(ZrvRules::ACCESSORIES);
  take(std::move(look));
}

void ZrvAvatarCreator::pick_photo() {
  if (picker_.open(services_.features)) return;
  std::string text = "This device has no photo picker.";
  if (!avatar_page_.empty()) text += " Build your look on " + avatar_page_ + " and it syncs to your account.";
  tell(std::move(text));
}

void ZrvAvatarCreator::tell(std::string text) {
  status_->set_text(std::move(text));
  if (auto* scroll = status_->above<Scroll>()) scroll->scroll_to(*status_);
}

void ZrvAvatarCreator::photo_picked(const std::string& path) {
  if (path.empty()) return;
  const auto photo = load_photo(path);
  if (!photo) return tell("Couldn't read that photo. Try a JPG or PNG.");
  tell("Look built from your photo — tweak anything, then save. The photo itself was not stored.");
  take(ZrvAvatarFromPhoto::analyze(*photo));
}

void ZrvAvatarCreator::on_frame(double seconds) {
  if (const auto path = picker_.answer()) photo_picked(*path);
  if (!first_look_->follow() || services_.presentation.ui().reduced_motion) return;
  yaw_ += TURNS * static_cast<float>(seconds);
  body_->set_rotation(yaw_);
}

}  // namespace zrv
