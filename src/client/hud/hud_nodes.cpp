#include "client/hud/hud_nodes.h"

#include "client/hud/hud_label.h"
#include "client/hud/hud_model.h"
#include "client/menu/colors.h"
#include "client/menu/stamp_label.h"
#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

using namespace ZrvHudWidgets;

Label& add_text(Control& hud, const char* name, TextTier tier, Align align) {
  Label& label = add_hud_label(hud, name, tier);
  label.set_text_align(align);
  label.set_wrap(Wrap::words);  // small phones need it
  return label;
}

std::array<Label*, 3> add_zones(Control& hud) {
  std::array<Label*, 3> zones{};
  constexpr const char* NAMES[] = {"ZoneA", "ZoneB", "ZoneC"};
  for (std::size_t i = 0; i < zones.size(); ++i)
    zones[i] = &add_text(hud, NAMES[i], TextTier::metadata, Align::centre);
  return zones;
}

RoundButton& add_menu_button(Control& hud, const Services& services) {
  auto& menu = hud.add<RoundButton>(services.clock, "MatchMenu", "menu");
  menu.focus_mode = FocusMode::all;
  menu.tooltip = services.texts.message("Menu");
  menu.notes.accessible_name = services.texts.message("Match menu and roster");
  return menu;
}

RoundButton& add_cover_button(Control& hud, const Services& services) {
  auto& cover = hud.add<RoundButton>(services.clock, "CoverRunToggle", "shield");
  cover.set_toggle(true);
  cover.tooltip = services.texts.message("Cover run / free roam");
  cover.notes.accessible_name = services.texts.message("Cover run (third person auto-move to cover)");
  return cover;
}

Table<CallIn, RoundButton*> add_calls(Control& hud, const Services& services, ZrvInputRouter& router) {
  Table<CallIn, RoundButton*> calls;
  for (std::size_t i = 1; i < calls.size(); ++i) {
    const auto kind = static_cast<CallIn>(i);
    const std::string name(text(kind));
    auto& button = hud.add<RoundButton>(services.clock, "Call_" + name, name);
    button.set_accent(GOLD);
    button.focus_mode = FocusMode::all;
    button.notes.accessible_name = "Call in " + std::string(CALL_LABELS[kind]);
    hud.hear(button.pressed, [&router, kind] { router.request_call_in(kind); });
    calls[kind] = &button;
  }
  calls[CallIn::hero]->tooltip = services.texts.message("Reach 10 kills, then call in a hero · N");
  return calls;
}

// What the layout places.
PerPart<Control*> places(const HudNodes& nodes) {
  using P = HudPart;
  PerPart<Control*> parts{};
  parts[P::fire] = nodes.touch.actions[TouchAction::fire];
  parts[P::aim] = nodes.touch.actions[TouchAction::aim];
  parts[P::reload] = nodes.touch.actions[TouchAction::reload];
  parts[P::jump] = nodes.touch.actions[TouchAction::jump];
  parts[P::sprint] = nodes.touch.actions[TouchAction::sprint];
  parts[P::interact] = nodes.touch.actions[TouchAction::interact];
  parts[P::grenade] = nodes.touch.actions[TouchAction::grenade];
  parts[P::medkit] = nodes.touch.medkit;
  parts[P::crouch] = nodes.touch.crouch;
  parts[P::special] = nodes.touch.guns[Slot::special];
  parts[P::sidearm] = nodes.touch.guns[Slot::sidearm];
  parts[P::rifle] = nodes.touch.guns[Slot::rifle];
  parts[P::shotgun] = nodes.touch.guns[Slot::close];
  parts[P::movement] = &nodes.touch.movement;
  parts[P::throwable] = nodes.touch.throwable;
  parts[P::view] = nodes.touch.view;
  parts[P::cover] = &nodes.cover;
  parts[P::menu] = &nodes.menu;
  parts[P::snitch] = nodes.calls[CallIn::snitch];
  parts[P::homies] = nodes.calls[CallIn::homies];
  parts[P::driveby] = nodes.calls[CallIn::driveby];
  parts[P::hero] = nodes.calls[CallIn::hero];
  parts[P::score] = &nodes.score;
  parts[P::zone_a] = nodes.zones[0];
  parts[P::zone_b] = nodes.zones[1];
  parts[P::zone_c] = nodes.zones[2];
  parts[P::minimap] = &nodes.minimap;
  parts[P::version] = &nodes.version;
  parts[P::health_bar] = &nodes.health_bar;
  parts[P::health] = &nodes.health;
  parts[P::ammunition] = &nodes.ammunition;
  parts[P::effects] = &nodes.effects;
  parts[P::streak] = &nodes.streak;
  parts[P::call_hint] = &nodes.call_hint;
  parts[P::input_hint] = &nodes.input_hint;
  parts[P::caption] = &nodes.caption;
  parts[P::banner] = &nodes.banner;
  parts[P::respawn] = &nodes.respawn;
  parts[P::hit_marker] = &nodes.hit_marker;
  parts[P::reload_ring] = &nodes.reload_ring;
  parts[P::kill_feed] = &nodes.feed_viewport;
  parts[P::objective] = &nodes.objective;
  parts[P::practice_card] = nodes.guide;
  parts[P::call_status] = &nodes.call_status;
  return parts;
}

}  // namespace

HudNodes::HudNodes(Control& hud, const Services& services, ZrvInputRouter& router, bool practice)
    : vignettes(hud.add<Vignettes>(services.clock)),
      damage_marks(hud.add<DamageMarks>(services.clock)),
      crosshair(hud.add<ZrvCrosshair>()),
      call_status(hud.add<CallStatusCards>(services.clock)),
      objective(hud.add<ZrvObjectiveDirectionPanel>()),
      minimap(hud.add<Minimap>(services.clock)),
      score(hud.add<ScorePanel>()),
      zones(add_zones(hud)),
      health_bar(hud.add<Bar>("HealthBar", Color::hex(0x5ee37a))),
      armor_bar(hud.add<Bar>("ArmorBar", ZrvCombatHud::ARMOR_BLUE)),
      health(add_text(hud, "Health", TextTier::hud_status, Align::start)),
      ammunition(add_text(hud, "Ammunition", TextTier::hud_score, Align::end)),
      effects(add_text(hud, "WeaponName", TextTier::metadata, Align::end)),
      caption(hud.add<CaptionLine>(services.clock)),
      input_hint(add_text(hud, "InputContext", TextTier::metadata, Align::start)),
      feed_viewport(hud.add<Scroll>("KillFeedViewport")),
      kill_feed(feed_viewport.add<KillFeed>(services.clock)),
      banner(hud.add<Banner>(services.clock)),
      respawn(add_text(hud, "Respawn", TextTier::hud_score, Align::centre)),
      hit_marker(hud.add<HitMarker>(services.clock)),
      damage_numbers(hud.add<DamageNumbers>(services.clock, health_bar, health)),
      reload_ring(hud.add<ReloadRing>()),
      menu(add_menu_button(hud, services)),
      cover(add_cover_button(hud, services)),
      touch(hud.add<TouchControls>(services, router)),
      calls(add_calls(hud, services, router)),
      streak(add_text(hud, "Rep", TextTier::hud_status, Align::centre)),
      call_hint(add_text(hud, "CallHint", TextTier::metadata, Align::centre)),
      combat(hud.add<ZrvCombatHud>(services.clock, health_bar, armor_bar, health)),
      version(stamp_label(hud, services.version, 12.0f)),
      guide(practice ? &hud.add<ZrvPracticeGuide>(services.texts) : nullptr) {
  effects.set_text_color(GOLD);
  streak.set_text_color(GOLD);
  input_hint.opacity = 0.75f;
  call_hint.opacity = 0.8f;
  version.opacity = 0.6f;
  feed_viewport.filter = Filter::ignore;
  parts = places(*this);
}

}  // namespace zrv
