#include "client/hud/hud_view.h"

#include <algorithm>
#include <utility>

#include "client/hud/layout/hud_layout.h"
#include "client/menu/colors.h"

namespace zrv {
namespace {

using namespace ZrvHudWidgets;

void show_zones(HudNodes& nodes, const HudModel& model) {
  for (std::size_t i = 0; i < nodes.zones.size(); ++i) {
    const HudModel::Zone& zone = model.zones[i];
    StyleBox pill = pill_style(zone.fill, 999.0f, zone.edge);
    pill.margin = nodes.zones[i]->style().margin;
    nodes.zones[i]->set_text(nodes.short_zones ? short_zone(zone.text) : zone.text);
    nodes.zones[i]->set_style(pill);
  }
}

void show_guns(HudNodes& nodes, const HudModel& model) {
  constexpr Color SELECTED{0.95f, 0.75f, 0.25f, 0.6f}, OTHER{0.0f, 0.0f, 0.0f, 0.5f};
  for (std::size_t i = 0; i < model.guns.size(); ++i) {
    const HudModel::Gun& gun = model.guns.at(i);
    Button& button = *nodes.touch.guns.at(i);
    button.set_text(gun.text);
    button.tooltip = gun.name;
    button.notes.accessible_name = gun.accessible_name;
    const StyleBox pill = pill_style(gun.selected ? SELECTED : OTHER);
    button.set_style(pill);
    button.set_style(pill, Look::hover);
    button.set_style(pill_style(SELECTED.alpha(0.8f)), Look::pressed);
  }
}

void show_button(RoundButton& button, const HudModel::Button& face) {
  button.set_caption(face.caption);
  button.set_disabled(face.disabled);
}

void show_gear(HudNodes& nodes, const HudModel& model) {
  RoundButton& grenade = *nodes.touch.actions[TouchAction::grenade];
  show_button(grenade, model.grenade);
  grenade.tooltip = model.grenade_tip;
  show_button(*nodes.touch.throwable, model.throwable);
  show_button(*nodes.touch.medkit, model.medkit);
  show_button(*nodes.touch.view, model.view);
  nodes.touch.crouch->set_on_quietly(model.crouched);
  nodes.touch.actions[TouchAction::sprint]->set_on_quietly(model.sprints);
  RoundButton& interact = *nodes.touch.actions[TouchAction::interact];
  interact.set_caption(model.prompt);
  interact.set_icon(model.prompt.empty() ? "info" : "mount");
}

void show_calls(HudNodes& nodes, const HudModel& model) {
  nodes.streak.set_text(model.streak);
  nodes.call_hint.set_text(model.call_hint);
  for (std::size_t i = 1; i < nodes.calls.size(); ++i) {
    const HudModel::Call& call = model.calls.at(i);
    RoundButton& button = *nodes.calls.at(i);
    button.set_caption(call.caption);
    button.set_progress(call.progress);
    button.set_ready_glow(call.ready);
    button.set_disabled(!call.ready);
  }
  nodes.calls[CallIn::hero]->notes.accessible_name = model.hero_name;
  nodes.call_status.show_rows(model.call_status);
}

}  // namespace

void show_model(HudNodes& nodes, const HudModel& model) {
  nodes.crosshair.show(model.vitals.alive);
  nodes.score.show_score(model);
  if (ZrvModes::has_zones(model.mode)) show_zones(nodes, model);
  if (model.objective) nodes.objective.show_objective(*model.objective);
  nodes.health.set_text(model.health);
  nodes.ammunition.set_text(model.ammunition);
  nodes.ammunition.set_text_color(model.ammunition_color);
  nodes.effects.set_text(model.effects);
  nodes.input_hint.set_text(model.input_hint);
  nodes.respawn.set_text(model.respawn);
  if (nodes.combat.update(model.vitals)) nodes.vignettes.break_armor();
  nodes.kill_feed.set_down(!model.vitals.alive);
  nodes.reload_ring.set_progress(model.vitals.reload);
  nodes.vignettes.update(model.vitals, model.snitched);
  show_guns(nodes, model);
  show_gear(nodes, model);
  show_calls(nodes, model);
}

// --- Places

std::string still(std::string text) {
  for (char& letter : text)
    if (letter >= '0' && letter <= '9') letter = '0';
  return text;
}

namespace {

std::string text_of(const Control& control) {
  if (const auto* label = dynamic_cast<const Label*>(&control)) return still(label->text());
  if (const auto* round = dynamic_cast<const RoundButton*>(&control)) return still(round->caption());
  if (const auto* button = dynamic_cast<const Button*>(&control)) return still(button->text());
  if (const auto* banner = dynamic_cast<const Banner*>(&control)) return banner->text();
  return {};
}

}  // namespace

PerPart<LayoutInput::Part> describe_parts(const HudNodes& nodes, const HudModel& model, bool lesson) {
  PerPart<LayoutInput::Part> parts;
  for (std::size_t i = 0; i < HUD_PARTS; ++i)
    if (const Control* control = nodes.parts.at(i)) parts.at(i).text = text_of(*control);
  parts[HudPart::score].text = still(model.left.text + "\n" + model.clock + "\n" + model.right.text);
  for (const HudPart part : {HudPart::caption, HudPart::banner, HudPart::respawn})
    parts[part].shown = !parts[part].text.empty();
  for (std::size_t i = 0; const HudPart zone : {HudPart::zone_a, HudPart::zone_b, HudPart::zone_c}) {
    parts[zone].shown = ZrvModes::has_zones(model.mode);
    parts[zone].text = still(model.zones[i++].text);
  }
  parts[HudPart::cover].shown = model.third_person;
  parts[HudPart::interact].shown = model.interact;
  parts[HudPart::special].shown = !model.guns[Slot::special].text.empty();
  parts[HudPart::hero].shown = model.calls[CallIn::hero].shown;
  parts[HudPart::kill_feed].shown = !nodes.kill_feed.empty();
  parts[HudPart::objective].shown = model.objective && !lesson;
  parts[HudPart::objective].least = nodes.objective.min_size();
  parts[HudPart::version].least = nodes.version.min_size();
  parts[HudPart::practice_card].shown = nodes.guide && lesson;
  if (nodes.guide) parts[HudPart::practice_card].text = nodes.guide->instruction();
  parts[HudPart::call_status].shown = !model.call_status.empty();
  return parts;
}

namespace {

void fit_texts(HudNodes& nodes, const LayoutResult& layout) {
  for (Label* zone : nodes.zones) {
    StyleBox pill = zone->style();
    pill.margin = Vec2f(layout.tight ? 2.0f : 6.0f);
    zone->set_style(pill);
  }
  nodes.score.fit(layout.parts[HudPart::score].text_size, layout.compact ? 4.0f : 14.0f);
  nodes.call_status.fit(layout.parts[HudPart::call_status].text_size, news_margin(layout.tight));
  nodes.kill_feed.row_margin = news_margin(layout.tight);
  nodes.feed_viewport.filter = layout.compact ? Filter::pass : Filter::ignore;
}

}  // namespace

void place_nodes(HudNodes& nodes, const LayoutResult& layout, const HudModel& model) {
  if (std::exchange(nodes.short_zones, layout.short_zones) != layout.short_zones) show_zones(nodes, model);
  fit_texts(nodes, layout);
  for (std::size_t i = 0; i < HUD_PARTS; ++i) {
    Control* control = nodes.parts.at(i);
    if (!control) continue;
    const LayoutResult::Part& part = layout.parts.at(i);
    control->set_font(control->font().sized(part.text_size));
    control->show(part.shown);
    control->set_rect(part.rect);
  }
  const Rect word = nodes.reload_ring.word_place();
  nodes.reload_ring.show_word(std::ranges::none_of(
      layout.parts, [&](const LayoutResult::Part& part) { return part.shown && part.rect.overlaps(word); }));
  if (const LayoutResult::Part& card = layout.parts[HudPart::practice_card]; card.shown)
    nodes.guide->fit({card.rect.size.x, layout.card_scale, layout.unit, layout.gap, !layout.tight});
  const VitalsLane lane = split_vitals(layout.parts[HudPart::health_bar].rect);
  nodes.health_bar.set_rect(lane.health);
  nodes.armor_bar.set_rect(lane.armor);
  nodes.combat.place_number(layout.safe);
}

namespace {

// The part of a control that hides the match: of one without a ground of its own only the words.
Rect covered_part(const Control& control, HudPart part) {
  const bool pill = part == HudPart::zone_a || part == HudPart::zone_b || part == HudPart::zone_c;
  if (const auto* banner = dynamic_cast<const Banner*>(&control)) return banner->written();
  const auto* label = dynamic_cast<const Label*>(&control);
  return label && !pill ? label->written() : Rect{{}, control.size()};
}

}  // namespace

std::vector<Rect> covered_places(const HudNodes& nodes) {
  std::vector<Rect> places;
  for (std::size_t i = 0; i < HUD_PARTS; ++i) {
    const auto part = static_cast<HudPart>(i);
    const bool bare = part == HudPart::movement || part == HudPart::hit_marker ||
                      part == HudPart::reload_ring || part == HudPart::kill_feed;
    const Control* control = nodes.parts.at(i);
    if (!control || bare || !control->on_screen()) continue;
    const Rect covered = covered_part(*control, part);
    if (!covered.empty()) places.push_back({control->screen_rect().at + covered.at, covered.size});
  }
  const Rect armor = nodes.armor_bar.screen_rect();  // its number stands over it
  const float top = nodes.health.screen_rect().top();
  places.push_back({{armor.left(), top}, {armor.size.x, armor.bottom() - top}});
  return places;
}

}  // namespace zrv
