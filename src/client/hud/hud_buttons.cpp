// The faces of the HUD's buttons.
#include <algorithm>

#include "base/table.h"
#include "client/hud/countdown.h"
#include "client/hud/hud_model.h"
#include "client/input/input_router.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr Table<Model, std::string_view> SHORT_NAMES{
    {"NINE", "HAWK", "MAC", "AK", "M4", "SCAR", "SAWED", "PUMP", "AUTO 12", "RPG", "MG"}};

struct ThrowableLabel {
  std::string_view letter, tip;
};
constexpr Table<Throwable, ThrowableLabel> THROWABLE_LABELS{{
    {"F", "Hold to cook frag; release to throw"},
    {"M", "Hold and release Molotov"},
}};

const WeaponState& gun_in(const ZrvActor& fighter, Slot slot) {
  if (fighter.weapon.id == slot) return fighter.weapon;
  return slot == Slot::special ? *fighter.special : fighter.inventory[static_cast<std::size_t>(slot)];
}

void tell_guns(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  for (std::size_t i = 0; i < to.guns.size(); ++i) {
    const auto slot = static_cast<Slot>(i);
    if (slot == Slot::special && !fighter.carries_special()) continue;
    const Model model = ZrvRules::model_for(slot, gun_in(fighter, slot).model);
    const std::string name = from.texts.message(ZrvRules::row(model).name);
    to.guns[slot] = {std::string(SHORT_NAMES[model]), name,
                     from.texts.message("{weapon} · weapon slot {slot}", {{"weapon", name}, {"slot", i + 1}}),
                     fighter.weapon_slot == static_cast<int>(i)};
  }
}

void tell_gear(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  const bool dead = !fighter.alive();
  const int count = fighter.throwable_count();
  const ThrowableLabel& label = THROWABLE_LABELS[fighter.throwable];
  to.grenade = {std::string(label.letter) + "×" + std::to_string(count), dead || count <= 0};
  to.grenade_tip = label.tip;
  std::string all;
  for (std::size_t i = 0; i < CARRIED.size(); ++i)
    all += (i > 0 ? "/" : "") + std::string(THROWABLE_LABELS.at(i).letter) +
           std::to_string(fighter.*CARRIED.at(i));
  to.throwable = {std::move(all), dead || fighter.cook_tick >= 0};
  to.medkit = {"×" + std::to_string(fighter.medkits),
               dead || fighter.medkits <= 0 || fighter.health >= fighter.max_health};
  to.third_person = from.router.view_mode() == ViewMode::third_person;
  to.view = {to.third_person ? "3RD" : "1ST", false};
}

std::string call_caption(CallIn kind, bool used) {
  const std::string label(CALL_LABELS[kind]);
  return label + " " + (used ? "✓" : std::to_string(ZrvRules::call_in_threshold(kind)));
}

// Shown once it is within reach; counts down while the hero is out.
void tell_hero(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  HudModel::Call& call = to.calls[CallIn::hero];
  const bool used = (fighter.streak_used & ZrvRules::call_in_mask(CallIn::hero)) != 0;
  call.shown = fighter.streak >= ZrvRules::call_in_threshold(CallIn::hero);
  if (used)
    call.caption = "HERO USED";
  else if (fighter.hero_id.empty())
    call.caption = "CALL HERO";
  to.hero_name = fighter.hero_id.empty() ? "Call in a random original hero" : "Call in selected hero";
  for (const HeroSummonState& summon : from.match.hero_sim.states())
    if (summon.owner == fighter.actor_id && from.match.tick >= summon.start)
      call.caption = "HERO " + std::to_string(seconds_left(summon.end - from.match.tick)) + "s";
}

std::string keys_of_calls(const InputState& keyboard) {
  std::string keys;
  for (const char key : {'Z', 'X', 'C', 'N'}) keys += (keys.empty() ? "" : " · ") + keyboard.key_name(key);
  return keys;
}

void tell_calls(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  to.streak = "STREAK " + std::to_string(fighter.streak);
  for (std::size_t i = 1; i < to.calls.size(); ++i) {
    const auto kind = static_cast<CallIn>(i);
    const int threshold = ZrvRules::call_in_threshold(kind);
    to.calls[kind] = {
        .caption = call_caption(kind, (fighter.streak_used & ZrvRules::call_in_mask(kind)) != 0),
        .ready = from.match.phase == Phase::active && from.match.can_call_in(&fighter, kind),
        .progress =
            std::clamp(static_cast<float>(fighter.streak) / static_cast<float>(threshold), 0.0f, 1.0f)};
  }
  tell_hero(from, to);
  if (from.router.active_input() == ActiveInput::gamepad)
    to.call_hint = "◀ ▲ ▶ · HOLD ▶ HERO";
  else if (!from.touch_device)
    to.call_hint = keys_of_calls(from.router.input());
}

}  // namespace

void tell_buttons(const HudSource& from, HudModel& to) {
  tell_guns(from, to);
  tell_gear(from, to);
  tell_calls(from, to);
  to.prompt = heavy_prompt(from.match, from.fighter);
  to.interact = !to.prompt.empty() ||
                (ZrvModes::has_zones(from.match.mode) && nearby_zone(from.match, from.fighter) >= 0);
  to.crouched = from.router.crouch_toggle();
  to.sprints = from.router.sprint_toggle();
}

}  // namespace zrv
