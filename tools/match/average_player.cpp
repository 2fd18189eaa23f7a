#include "tools/match/average_player.h"

#include <algorithm>
#include <cmath>

#include "base/table.h"

namespace zrv {

namespace {

struct Ability {
  int reaction_ticks;
  double aim_error;  // radians
  double hand;       // how much of the way to what he aims at his hand does in a tick
  double strafe;     // how often he sidesteps in a fight
};
// clang-format off
constexpr Table<PlayerSkill, Ability> ABILITIES{{
    // reaction error hand  strafe
    {12,       0.050, 0.14, 0.4},  // novice
    {8,        0.040, 0.22, 0.7},  // average
    {6,        0.018, 0.32, 0.9},  // good
}};
// clang-format on

constexpr double HALF_SCREEN = 0.85;  // radians
constexpr double SIGHT = 80.0;
constexpr double FASTEST = 6.5 / ZrvRules::HZ;

double yaw_along(const Vec3& way) {
  return std::atan2(-way.x, -way.z);
}

}  // namespace

AveragePlayer::AveragePlayer(ZrvMatch& match, int actor_id, PlayerSkill skill, int seed)
    : match_(match),
      id_(actor_id),
      skill_(skill),
      random_(static_cast<std::uint64_t>(seed)),
      sets_off_(static_cast<int>(random_.whole(1, 5)) * ZrvRules::HZ) {}

// --- What he knows

double AveragePlayer::aside(const ZrvActor& other) const {
  return std::abs(wrap_angle(yaw_along(other.position() - self().position()) - self().yaw));
}

bool AveragePlayer::sees(const ZrvActor& other) const {
  const ZrvActor& own = self();
  if (glm::distance(other.position(), own.position()) > SIGHT || aside(other) > HALF_SCREEN) return false;
  const Vec3 eye = own.position() + UP * ZrvHeavy::eye_height(own);
  const auto shows = [&](double height) {
    return match_.arena.visible_between(eye, other.position() + UP * height);
  };
  return shows(other.crouched ? 0.7 : 1.1) || shows(other.crouched ? 0.9 : 1.45);
}

bool AveragePlayer::busy() const {
  return std::ranges::any_of(seen_, [&](const auto& one) {
    const Sighting& sighting = one.second;
    return sighting.since >= 0 && match_.tick - sighting.last < 30 && match_.tick - sighting.since >= 15;
  });
}

void AveragePlayer::shot_at_by(const ZrvActor& shooter) {
  hurt_tick_ = match_.tick;
  if (target_ != 0 || match_.tick <= alarm_until_) return;
  alarm_ = shooter.position();
  alarm_from_ = match_.tick + ABILITIES[skill_].reaction_ticks + 3;
  alarm_until_ = alarm_from_ + 30;
}

void AveragePlayer::begin_life() {
  life_ = self().life_id;
  seen_.clear();
  way_.clear();
  target_ = goal_until_ = alarm_until_ = hide_until_ = 0;
  last_place_ = self().position();
  last_moved_ = match_.tick;
}

void AveragePlayer::notice() {
  const ZrvActor& own = self();
  const int now = match_.tick;
  int best = 0;
  double best_score = 1e9;
  for (const auto& other : match_.actors) {
    if (!match_.hostile(own, *other)) continue;
    Sighting& sighting = seen_[other->actor_id];
    if (!other->alive()) sighting = {};
    if (!other->alive() || !sees(*other)) continue;
    if (now - sighting.last > 20) sighting.since = now;
    sighting.last = now;
    const double distance = glm::distance(other->position(), own.position()), side = aside(*other);
    const int needed = ABILITIES[skill_].reaction_ticks + (distance > 25.0 ? 4 : 0) + (side > 0.5 ? 3 : 0);
    const double score = distance + 12.0 * side - (other->actor_id == target_ ? 8.0 : 0.0);
    if (now - sighting.since < needed || score >= best_score) continue;
    best_score = score;
    best = other->actor_id;
  }
  constexpr int LOST = 12;
  if (best != 0 && best != target_) take_aim(best);
  if (best == 0 && (seen_[target_].since < 0 || now - seen_[target_].last > LOST)) target_ = 0;
}

// --- Fighting

double AveragePlayer::tremble() {
  double sum = 0.0;
  for (int i = 0; i < 6; ++i) sum += random_.real(-1.0, 1.0);
  return sum / std::sqrt(2.0) * ABILITIES[skill_].aim_error;
}

void AveragePlayer::take_aim(int target) {
  target_ = target;
  target_places_.clear();
  turning_ = 0.0;
  error_.x += tremble();
  error_.y += 0.5 * tremble();
}

Vec3 AveragePlayer::where_he_sees(const ZrvActor& enemy) {
  constexpr std::size_t DELAY = 4;
  if (seen_[target_].last == match_.tick) target_places_.push_back(enemy.position());
  if (target_places_.empty()) return enemy.position();
  if (target_places_.size() > DELAY) target_places_.pop_front();
  const Vec3 &old = target_places_.front(), &fresh = target_places_.back();
  return old + (fresh - old) * 0.7;
}

void AveragePlayer::fight(const ZrvActor& enemy, Hands& hands, Command& command) {
  const ZrvActor& own = self();
  const int now = match_.tick;
  const Vec3 way = where_he_sees(enemy) - own.position();
  const double distance = std::max(std::hypot(way.x, way.z), 0.1), bearing = yaw_along(way);
  if (target_places_.size() > 1)
    turning_ = 0.75 * turning_ + 0.25 * std::clamp(wrap_angle(bearing - bearing_), -0.08, 0.08);
  bearing_ = bearing;
  hands.yaw = bearing + error_.x;
  hands.pitch =
      std::atan2(way.y + (enemy.crouched ? 0.6 : 1.1) - ZrvHeavy::shot_height(own.crouched), distance) +
      error_.y;

  const bool aligned = std::abs(wrap_angle(hands.yaw - own.yaw)) < std::max(0.05, 0.5 / distance);
  command.fire = aligned && seen_[target_].last == now && now > rest_until_;
  command.aim = command.fire && distance > 12.0;
  if (command.fire && distance > 15.0 && random_.real(0.0, 1.0) < 0.06) rest_until_ = now + 6;
  if (own.weapon.ammo <= 0 && own.weapon_slot == 1 && distance < 12.0)
    command.weapon_slot = distance < 7.0 ? 2 : 0;
  else if (own.weapon_slot != 1 && own.weapon.ammo > 0)
    command.weapon_slot = own.weapon_slot;

  if (now >= side_until_) {
    const bool moves = random_.real(0.0, 1.0) < ABILITIES[skill_].strafe;
    side_ = !moves ? 0.0 : random_.real(0.0, 1.0) < 0.5 ? 1.0 : -1.0;
    side_until_ = now + static_cast<int>(random_.whole(9, 32));
  }
  const Vec3 ahead = Vec3{way.x, 0.0, way.z} / distance;
  hands.way = turned(ahead, PI / 2.0) * side_ + ahead * (distance > 22.0 ? 0.6 : distance < 4.0 ? -0.6 : 0.0);
  if (own.health < 40 && now > hide_until_ && random_.real(0.0, 1.0) < 0.02) {
    hide_until_ = now + 60;
    way_ = match_.bots.plan_route(own.position(), own.position() - ahead * 14.0);
  }
}

// --- Between fights

void AveragePlayer::choose_goal() {
  const ZrvActor& own = self();
  const ZrvMapData& map = match_.arena.map();
  const auto about = [&](const Vec3& at) {
    return glm::distance(at, own.position()) * random_.real(0.6, 1.5);
  };
  zone_ = -1;
  double best = 1e9;
  if (ZrvModes::has_zones(match_.mode) && random_.real(0.0, 1.0) > 0.35) {
    for (std::size_t i = 0; i < map.zones.size(); ++i) {
      const auto& zone = match_.zones[i];
      const bool held = zone.owner == own.team,
                 attacked = zone.capturing_team != Team::none || zone.contested;
      const double score = about(map.zones[i].at) + (!held ? 0.0 : attacked ? 5.0 : 60.0);
      if (score < best) best = score, zone_ = static_cast<int>(i);
    }
    goal_ = map.zones[static_cast<std::size_t>(zone_)].at;
    goal_until_ = match_.tick + 300;
  } else {
    constexpr double HEARD = 45.0;
    best = HEARD;
    for (const auto& other : match_.actors) {
      const bool heard = other->next_shot_tick > match_.tick - 60 || match_.revealed_for(own);
      if (!other->alive() || !match_.hostile(own, *other) || !heard) continue;
      if (const double score = about(other->position()); score < best)
        best = score, goal_ = other->position();
    }
    const std::vector<int>& nodes = map.routes.ids();
    const auto any = [&] { return random_.whole(0, static_cast<std::int64_t>(nodes.size()) - 1); };
    // Of three places he takes the one nearest to the middle, where most is going on.
    for (int i = 0; best >= HEARD && i < 3; ++i) {
      const Vec3 place = map.routes.position(nodes[static_cast<std::size_t>(any())]);
      if (i == 0 || glm::length(place) < glm::length(goal_)) goal_ = place;
    }
    goal_until_ = match_.tick + 240;
  }
  way_ = match_.bots.plan_route(own.position(), goal_);
}

void AveragePlayer::follow_way(Hands& hands) {
  const Vec3 at = self().position();
  while (!way_.empty() && flat_distance(way_.front(), at) < 0.9) way_.erase(way_.begin());
  if (way_.size() > 1 && match_.tick % 6 == 0 && match_.bots.straight_way(at, way_[1]))
    way_.erase(way_.begin());
  if (way_.empty()) return;
  const Vec3 way{way_.front().x - at.x, 0.0, way_.front().z - at.z};
  if (glm::length(way) > 0.01) hands.way = glm::normalize(way);
}

// The nearest enemy whom the radar shows because he shoots, or 0.
int AveragePlayer::noise() const {
  constexpr double RADAR = 34.0;
  constexpr int SHOWN = 66;  // ticks
  double nearest = RADAR;
  int loudest = 0;
  for (const auto& other : match_.actors) {
    const double distance = glm::distance(other->position(), self().position());
    const bool shoots = other->alive() && other->next_shot_tick > match_.tick - SHOWN;
    if (!shoots || distance >= nearest || !match_.hostile(self(), *other)) continue;
    nearest = distance;
    loudest = other->actor_id;
  }
  return loudest;
}

void AveragePlayer::look_about(Hands& hands) {
  const int now = match_.tick;
  const bool walks = glm::length(hands.way) > 0.0 && !way_.empty();
  if (now >= glance_until_) {
    glance_ = walks ? random_.real(-0.6, 0.6) : self().yaw + random_.real(-2.2, 2.2);
    glance_until_ = now + static_cast<int>(random_.whole(20, 50));
    noise_ = random_.real(0.0, 1.0) < 0.5 ? noise() : 0;
  }
  hands.yaw = walks ? yaw_along(hands.way) + glance_ : glance_;
  if (const ZrvActor* shooter = match_.get_actor(noise_))
    hands.yaw = yaw_along(shooter->position() - self().position());
  if (now < alarm_from_ || now >= alarm_until_) return;
  hands.yaw = yaw_along(alarm_ - self().position());
  if (std::abs(wrap_angle(hands.yaw - self().yaw)) < 0.2) alarm_until_ = 0;
}

void AveragePlayer::walk(Hands& hands, Command& command) {
  const ZrvActor& own = self();
  const int now = match_.tick;
  const bool takes = zone_ >= 0 && match_.arena.map().zone_contains(own.position(), zone_) &&
                     match_.zones[static_cast<std::size_t>(zone_)].owner != own.team;
  const bool arrived = way_.empty() && glm::distance(own.position(), goal_) < 3.0;
  const bool waits = match_.phase == Phase::warmup && now < sets_off_;
  if (!waits && !takes && now >= hide_until_ && (now >= goal_until_ || arrived)) choose_goal();
  if (takes && flat_distance(own.position(), goal_) < 2.5) way_.clear();
  follow_way(hands);
  if (takes && way_.empty()) {
    if (now >= side_until_) {
      side_ = random_.real(-PI, PI);
      side_until_ = now + static_cast<int>(random_.whole(20, 60));
    }
    const Vec3 in{goal_.x - own.position().x, 0.0, goal_.z - own.position().z};
    hands.way = glm::length(in) > 2.0 ? glm::normalize(in) : forward(side_) * 0.6;
  }
  look_about(hands);
  command.sprint = way_.size() > 1 && !takes && now - hurt_tick_ > 60 &&
                   std::abs(wrap_angle(yaw_along(hands.way) - own.yaw)) < 0.6;
  command.reload =
      own.weapon.reload_until_tick == 0 && own.weapon.ammo < 0.6 * ZrvRules::capacity(own.weapon) && !busy();
  for (const CallIn kind : {CallIn::hero, CallIn::driveby, CallIn::homies, CallIn::snitch})
    if (match_.can_call_in(&own, kind) && random_.real(0.0, 1.0) < 0.03) command.call_in = kind;
}

// --- Hands

void AveragePlayer::get_free(Hands& hands, Command& command) {
  const ZrvActor& own = self();
  const int now = match_.tick;
  if (glm::distance(own.position(), last_place_) > 0.5 || glm::length(hands.way) < 0.1) {
    last_place_ = own.position();
    last_moved_ = now;
  }
  if (now - last_moved_ > 25) {
    free_until_ = goal_until_ = now + 15;
    last_moved_ = now;
    way_.clear();
  }
  if (now >= free_until_) return;
  command.jump = true;
  hands.way = forward(own.yaw + 2.0 + (now / 40 % 2) * 1.5);
}

void AveragePlayer::move_hands(const Hands& hands, Command& command) {
  const ZrvActor& own = self();
  const auto step = [&](double left) { return std::clamp(left * ABILITIES[skill_].hand, -FASTEST, FASTEST); };
  command.yaw = wrap_angle(own.yaw + step(wrap_angle(hands.yaw - own.yaw)) + 0.75 * turning_);
  command.pitch = std::clamp(own.pitch + step(hands.pitch - own.pitch), -1.4, 1.4);
  const Vec3 way = turned(hands.way, -command.yaw);
  command.move_x = std::clamp(way.x, -1.0, 1.0);
  command.move_y = std::clamp(way.z, -1.0, 1.0);
}

Command AveragePlayer::act() {
  constexpr double KEPT = 0.82;  // of the error, from one tick to the next
  const ZrvActor& own = self();
  if (life_ != own.life_id) begin_life();
  notice();
  const double fresh = std::sqrt(1.0 - KEPT * KEPT);
  error_ = {KEPT * error_.x + fresh * tremble(), KEPT * error_.y + 0.6 * fresh * tremble()};

  Command command = ZrvRules::command(match_.tick + 1, ++sequence_);
  command.crouch = false;
  command.weapon_slot = own.weapon_slot == SPECIAL_SLOT ? SPECIAL_SLOT : 1;
  Hands hands{.yaw = own.yaw};
  const ZrvActor* enemy = target_ != 0 ? match_.get_actor(target_) : nullptr;
  const bool hides = match_.tick < hide_until_ && !way_.empty();
  if (enemy && !hides) {
    fight(*enemy, hands, command);
  } else {
    turning_ = 0.0;
    walk(hands, command);
  }
  command.reload |= own.weapon.ammo <= 0;
  get_free(hands, command);
  move_hands(hands, command);
  return command;
}

}  // namespace zrv
