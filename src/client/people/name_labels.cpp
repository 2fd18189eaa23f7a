#include "client/people/name_labels.h"

#include <algorithm>

#include "base/text.h"
#include "client/people/team_cloth.h"
#include "engine/scene/stage.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"
#include "sim/rules/cosmetics.h"

namespace zrv {
namespace {

constexpr float FARTHEST = 50.0f;  // metres
constexpr float TRUE_SIZE = 4.0f;  // metres; farther off names grow, so that they stay readable

}  // namespace

std::string actor_public_label(const ZrvTextCatalog& texts, Mode mode, const ZrvActor& actor, bool own) {
  const bool teams = ZrvModes::has_teams(mode);
  return texts.message(teams ? "{name} · {team}{role}{you}" : "{name}{role}{you}",
                       {{"team", texts.message(upper_case(std::string(text(actor.team))))},
                        {"role", actor.is_bot ? texts.message(teams ? " BOT" : " · BOT") : ""},
                        {"you", own && !actor.is_bot ? texts.message(" · You") : ""},
                        {"name", actor.shown_name()}});  // last: players may write placeholders
}

std::string with_nameplate_tag(const ZrvTextCatalog& texts, const std::string& player, std::string_view tag) {
  const std::string_view label = ZrvCosmeticLabels::label(tag);
  if (label.empty()) return player;
  return texts.message("{player} · [{tag}]", {{"tag", texts.message(label)}, {"player", player}});
}

std::string actor_tagged_label(const ZrvTextCatalog& texts, const ZrvMatch& match, const ZrvActor& actor,
                               bool own) {
  const std::string player = actor_public_label(texts, match.mode, actor, own);
  const auto tag = match.presentation_tags.find(actor.player_id);
  const bool wears = !actor.is_bot && tag != match.presentation_tags.end();
  return wears ? with_nameplate_tag(texts, player, tag->second) : player;
}

NameLabels::NameLabels(const Services& services, PlayedMatch& played)
    : Node3D("NameLabels"), texts_(services.texts), played_(played) {
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) {
    const ZrvActor* own = played_.fighter();
    const KillEvent* death = event.as<KillEvent>();
    if (death && own && death->victim == own->actor_id) killer_ = death->killer;
  });
}

void NameLabels::add_missing() {
  for (const auto& actor : played_.match().actors) {
    Text3D*& label = labels_[actor->actor_id];
    if (label) continue;
    label = &add<Text3D>("Name");
    label->draw_distance = FARTHEST;
    label->draw_margin = 10.0f;
    label->whole_from = TRUE_SIZE;
    label->font = {.size = 26.0f, .bold = true};
    label->outline.width = 5.0f;
  }
}

void NameLabels::write(Text3D& label, const ZrvActor& actor) const {
  const Mode mode = played_.match().mode;
  std::string shown = actor_public_label(texts_, mode, actor, &actor == played_.fighter());
  if (label.text != shown) label.text = std::move(shown);
  constexpr float BRIGHTER = 0.25f;
  label.color = ZrvModes::has_teams(mode) ? mix(team_color(actor.team), Color{}, BRIGHTER) : Color{};
}

void NameLabels::place(Text3D& label, const ZrvActor& actor, const Camera* camera) const {
  constexpr float OVER_FEET = 2.1f;  // metres
  const ZrvMatch& match = played_.match();
  const ZrvActor* own = played_.fighter();
  const ZrvActor* killer =
      own && !own->alive() && killer_ != own->actor_id ? match.get_actor(killer_) : nullptr;
  const bool told = killer && killer->alive();
  const bool tells = told && killer == &actor;
  const bool on_his_way = actor.homie_owner > 0 && match.tick < actor.spawn_tick + ZrvRules::PHONE_TICKS;
  label.show(actor.alive() && !on_his_way && &actor != own && tells == told);
  label.depth_test = !tells;
  label.priority = tells ? 1 : 0;  // other names and signs give way to it, and it does to the HUD
  label.draw_distance = tells ? 2.0f * FARTHEST : FARTHEST;
  label.set_position(Vec3f(played_.whereabouts().of(actor).position) + Vec3f(0, OVER_FEET, 0));
  if (!camera) return;
  const float away = glm::distance(camera->world_position(), label.transform.origin) / camera->zoom();
  constexpr float LARGER = 1.4f;
  label.set_scale(std::max(1.0f, away / TRUE_SIZE) * (tells ? LARGER : 1.0f));
}

void NameLabels::on_frame(double seconds) {
  constexpr double WRITTEN_EVERY = 0.25;  // seconds
  add_missing();
  until_written_ -= seconds;
  const bool rewrite = until_written_ <= 0.0;
  if (rewrite) until_written_ = WRITTEN_EVERY;

  const Camera* camera = camera_of(*this);
  const ZrvMatch& match = played_.match();
  std::erase_if(labels_, [&](const auto& entry) {
    if (match.get_actor(entry.first)) return false;
    entry.second->free_later();
    return true;
  });
  for (const auto& [id, label] : labels_) {
    const ZrvActor& actor = *match.get_actor(id);
    if (rewrite || label->text.empty()) write(*label, actor);
    place(*label, actor, camera);
  }
}

}  // namespace zrv
