#include "client/hud/match_hud.h"

#include <algorithm>
#include <utility>

#include "base/features.h"
#include "base/text.h"
#include "client/hud/hud_view.h"
#include "client/hud/layout/hud_layout.h"
#include "client/menu/ui_theme.h"
#include "client/narrator/match_director.h"
#include "client/settings/live_presentation.h"
#include "engine/ui/ui_root.h"
#include "sim/actor/actor.h"

namespace zrv {

ZrvMatchHud::ZrvMatchHud(const Services& services, ZrvInputRouter& router, bool practice)
    : Control("MatchHud"),
      services_(services),
      router_(router),
      practice_(practice),
      nodes_(*this, services, router, practice) {
  filter = Filter::ignore;
  fill_parent();
  hear(nodes_.menu.pressed, [this] { menu_requested.emit(); });
  if (!nodes_.guide) return;
  hear(nodes_.guide->help_requested, [this] { menu_requested.emit(); });
  hear(nodes_.guide->skip_requested, [this] { practice_skip_requested.emit(); });
}

void ZrvMatchHud::on_ready() {
  apply_presentation();
  hear(services_.presentation.changed, [this] { apply_presentation(); });
  follow_device();
  hear(resized, [this] { layout_hud(); });
}

// --- Each tick

void ZrvMatchHud::bind(const ZrvMatch& match, const ZrvActor* fighter) {
  // Whoever leaves takes the HUD off the screen first, and the match may run on until the frame ends.
  if (!fighter || !ui()) return;
  const std::int64_t now = services_.clock.ms();
  model_ = make_hud_model({.match = match,
                           .fighter = *fighter,
                           .router = router_,
                           .texts = services_.texts,
                           .now_ms = now,
                           .practice = practice_,
                           .touch_device = touch_device(),
                           .shown_ammo = shown_ammo,
                           .shown_offhand_ammo = shown_offhand_ammo});
  follow_health(*fighter);
  show_model(nodes_, model_);
  if (!nodes_.minimap.shown()) return;
  const RadarScope scope{nodes_.minimap.size().x * 0.5f, fighter->position(), router_.yaw()};
  nodes_.minimap.show_radar(make_radar(match, *fighter, scope, recent_fire_, now));
}

// What is lost rises from the bar, but a new life is no loss.
void ZrvMatchHud::follow_health(const ZrvActor& fighter) {
  const Life before =
      std::exchange(life_, {fighter.actor_id, fighter.life_id, fighter.health, fighter.max_health});
  if (before.actor_id != life_.actor_id || before.life_id != life_.life_id)
    return nodes_.damage_numbers.clear();
  if (life_.health >= before.health || life_.max_health < before.max_health) return;
  nodes_.damage_numbers.add_loss(before.health - life_.health);
  if (fighter.alive()) nodes_.vignettes.hurt();
}

void ZrvMatchHud::set_practice_state(const PracticeState& state) {
  lesson_ = state;
  if (nodes_.guide && state.active) nodes_.guide->bind(practice_texts(state, router_, services_.texts));
}

// --- News

void ZrvMatchHud::hit_confirmed(bool kill) {
  nodes_.hit_marker.hit(kill);
}

void ZrvMatchHud::hit_from(const Vec3& world_origin, const Vec3& eye) {
  nodes_.damage_marks.add_mark(world_origin - eye, model_.vitals.armor > 0);
}

void ZrvMatchHud::note_enemy_fire(int actor_id) {
  recent_fire_[actor_id] = services_.clock.ms();
}

void ZrvMatchHud::announce(std::string text, double seconds, bool essential) {
  nodes_.caption.announce(std::move(text), seconds, essential);
}

void ZrvMatchHud::feed(const FeedEntry& entry) {
  const float font_size = std::max(13.0f, 0.022f * std::min(size().x, size().y)) * hud_scale();
  nodes_.kill_feed.push(entry, std::floor(font_size));
}

void ZrvMatchHud::show_banner(std::string text, const Color& color) {
  const float font_size = std::max(28.0f, 0.06f * size().y) * hud_scale();
  nodes_.banner.show_text(std::move(text), color, std::floor(font_size));
}

void ZrvMatchHud::show_outcome(std::string headline, const Color& color, std::string score, double seconds) {
  over_ = true;
  show_banner(std::move(headline), color);
  announce(std::move(score), seconds, true);
}

void ZrvMatchHud::bind_director(ZrvMatchDirector& director) {
  hear(director.feed, [this](const FeedEntry& entry) { feed(entry); });
  hear(director.banner, [this](const std::string& text, const Color& color) { show_banner(text, color); });
  hear(director.narrator.line_started, [this](const std::string&, const std::string& caption) {
    if (!over_) announce(upper_case(caption), 2.2);
  });
}

void ZrvMatchHud::inspect_objective(const ZrvMatch& match, const ZrvActor& fighter) {
  const int zone = nearby_zone(match, fighter);
  if (zone >= 0 && heavy_prompt(match, fighter).empty()) announce(zone_advice(match, zone), 3.0, true);
}

std::vector<Rect> ZrvMatchHud::covered() const {
  if (!ui() || !on_screen()) return {};
  std::vector<Rect> places = covered_;
  for (const Control* row : nodes_.kill_feed.controls())
    if (row->on_screen()) places.push_back(row->screen_rect());
  for (Rect& place : places) place = {place.at / ui()->size(), place.size / ui()->size()};
  return places;
}

// --- Wishes and devices

float ZrvMatchHud::hud_scale() const {
  return static_cast<float>(services_.presentation.ui().hud_scale);
}

void ZrvMatchHud::apply_presentation() {
  const PresentationUi& values = services_.presentation.ui();
  nodes_.caption.set_captions(values.captions_enabled);
  nodes_.score.set_backdrop(static_cast<float>(values.hud_opacity));
  nodes_.damage_numbers.size_scale = hud_scale();
}

// A build in a browser has buttons for fingers on a touchscreen only, a desktop never.
bool ZrvMatchHud::touch_device() const {
  const Device& device = ui()->device();
  return device.handheld || (services_.features.web && device.touchscreen);
}

void ZrvMatchHud::clear_touch() {
  nodes_.touch.movement.clear();
  router_.clear_touch_actions();
}

void ZrvMatchHud::set_pad_enabled(bool enabled) {
  nodes_.touch.movement.enabled = enabled;
}

void ZrvMatchHud::on_frame(double seconds) {
  nodes_.damage_marks.turn(router_.yaw());
  follow_device();
  layout_hud();
  follow_aim(seconds);
}

// After the layout, which has both in the middle.
void ZrvMatchHud::follow_aim(double seconds) {
  constexpr double RATE = 25.0;
  shown_aim_ = glm::mix(shown_aim_, aim, eased(RATE, seconds));
  nodes_.crosshair.set_rect({(shown_aim_ - 0.5f) * size(), size()});
  nodes_.hit_marker.set_position(shown_aim_ * size() - nodes_.hit_marker.size() * 0.5f);
}

// Texts are as large as the player wants all texts, or the HUD. A gamepad needs no buttons on the screen.
void ZrvMatchHud::follow_device() {
  const float wanted = std::max(parent_control()->text_scale(), hud_scale());
  if (wanted != text_scale()) set_theme(ZrvUiTheme::create(wanted));
  const bool fingers = touch_device() && router_.active_input() != ActiveInput::gamepad;
  nodes_.touch.show(fingers);
  if (!fingers && nodes_.touch.movement.pointer() >= 0) nodes_.touch.movement.clear();
}

LayoutInput ZrvMatchHud::layout_input() const {
  const Device& device = ui()->device();
  LayoutInput input{.size = size(),
                    .display_safe = device.safe_area.empty() ? Rect{} : ui()->safe_area(),
                    .touch_device = touch_device(),
                    .touch_active = nodes_.touch.shown(),
                    .units_a_dp = device.density() / ui()->pixels_a_unit(),
                    .text_scale = parent_control()->text_scale(),
                    .hud_scale = hud_scale(),
                    .mode = model_.mode};
  input.parts = describe_parts(nodes_, model_, lesson_.active);
  for (const CallStatusRow& row : model_.call_status) input.call_status.push_back(still(row.text));
  return input;
}

// Nothing moves while nothing has changed that places depend on.
void ZrvMatchHud::layout_hud() {
  if (!ui() || size().x <= 0.0f || size().y <= 0.0f) return;
  LayoutInput input = layout_input();
  if (laid_out_ == input) return;
  const LayoutMeasure measure{services_.fonts,
                              [this](const LayoutMeasure::Card& card) { return nodes_.guide->fit(card); }};
  place_nodes(nodes_, hud_layout(input, measure), model_);
  laid_out_ = std::move(input);
  covered_ = covered_places(nodes_);
}

}  // namespace zrv
