#include "tools/playthrough/moments.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "base/files.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr std::size_t BEFORE = 2;
constexpr double STEP = 0.15, FIGHT = 0.8;  // seconds
constexpr std::array AFTER{0.0, 0.15, 0.3, 0.45, 0.6, 0.9, 1.5, 3.0};
constexpr int WIDTH = 640, COLUMNS = 5;

}  // namespace

Moments::Moments(PlayedGame& game, std::filesystem::path folder) : game_(game), folder_(std::move(folder)) {
  heard_ = game.match().confirmed_event.connect([this](const ConfirmedEvent& event) {
    const auto* shot = event.as<ShotEvent>();
    if (shot && shot->actor_id == game_.fighter().actor_id) fight_ = FIGHT;
    if (const auto* kill = event.as<KillEvent>()) hear(*kill);
  });
}

void Moments::hear(const KillEvent& kill) {
  const ZrvMatch& match = game_.match();
  const int own = game_.fighter().actor_id;
  if (kill.killer != own && kill.victim != own) return;
  char name[32];
  std::snprintf(name, sizeof name, "%02d-%s", ++count_, kill.victim == own ? "death" : "kill");
  open_.push_back({.name = name, .pictures = {before_.begin(), before_.end()}});
  open_.back().pictures.resize(BEFORE);
  const ZrvActor* killer = match.get_actor(kill.killer);
  const ZrvActor* victim = match.get_actor(kill.victim);
  std::printf("%s: %s, %s, %s, %.0f m\n", name, killer ? killer->shown_name().c_str() : "nobody",
              std::string(text(kill.cause)).c_str(), victim ? victim->shown_name().c_str() : "?",
              killer && victim ? glm::distance(killer->position(), victim->position()) : 0.0);
}

Image Moments::look() {
  const Image picture = game_.picture();
  return picture.resized(WIDTH, WIDTH * picture.height / picture.width);
}

void Moments::follow(double seconds) {
  const int health = game_.fighter().health;
  if (std::exchange(health_, health) > health) fight_ = FIGHT;
  fight_ -= seconds;
  for (Sheet& sheet : open_) {
    const std::size_t shown = sheet.pictures.size() - BEFORE;
    if (sheet.age >= AFTER[shown] - 1e-6) sheet.pictures.push_back(look());
    sheet.age += seconds;
  }
  std::erase_if(open_, [this](const Sheet& sheet) {
    const bool complete = sheet.pictures.size() == BEFORE + AFTER.size();
    if (complete) keep(sheet);
    return complete;
  });
  next_look_ -= seconds;
  if (fight_ <= 0.0 || next_look_ > 0.0) return;
  next_look_ = STEP;
  before_.push_back(look());
  if (before_.size() > BEFORE) before_.pop_front();
}

void Moments::keep(const Sheet& sheet) const {
  const Image& first = sheet.pictures.back();
  const int rows = static_cast<int>(sheet.pictures.size() + COLUMNS - 1) / COLUMNS;
  Image all(first.width * COLUMNS, first.height * rows, first.channels);
  int i = 0;
  for (const Image& picture : sheet.pictures) {
    const int left = i % COLUMNS * first.width, top = i / COLUMNS * first.height;
    ++i;
    if (picture.empty()) continue;
    for (int y = 0; y < first.height; ++y)
      std::copy_n(picture.at(0, y), first.width * first.channels, all.at(left, top + y));
  }
  const std::vector<std::uint8_t> png = encode_png(all);
  write_file(folder_ / (sheet.name + ".png"), {reinterpret_cast<const char*>(png.data()), png.size()});
}

}  // namespace zrv
