#include "client/play/first_person/free_hand.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "client/weapons/throwable_visuals.h"

namespace zrv {
namespace {

struct Key {
  float at;  // seconds
  FreeHand hand;
};
constexpr FreeHand BELOW{{0.18f, -0.45f, -0.25f}, {0.0f, 0.4f, -1.0f}, {-1.0f, 0.0f, 0.0f}};
constexpr FreeHand WOUND{{0.19f, -0.08f, -0.38f}, {0.1f, 0.45f, -1.0f}, {-1.0f, 0.1f, -0.1f}};
constexpr FreeHand FLUNG{{0.04f, 0.03f, -0.58f}, {-0.1f, 0.5f, -1.0f}, {-0.2f, -1.0f, -0.4f}};
constexpr FreeHand AFTER{{-0.12f, -0.42f, -0.45f}, {-0.3f, -0.5f, -1.0f}, {-0.3f, -0.8f, 0.6f}};
constexpr float THROWN = 0.42f;

constexpr std::array<Key, 2> RAISE{{{0.0f, BELOW}, {0.16f, WOUND}}};
constexpr std::array<Key, 3> THROW{{{0.0f, WOUND}, {0.11f, FLUNG}, {0.34f, AFTER}}};

FreeHand between(const FreeHand& a, const FreeHand& b, float part) {
  return {glm::mix(a.palm, b.palm, part), glm::mix(a.fingers, b.fingers, part),
          glm::mix(a.closes, b.closes, part)};
}

template <std::size_t N>
FreeHand along(const std::array<Key, N>& keys, float seconds) {
  const auto* to = std::ranges::find_if(keys, [seconds](const Key& key) { return seconds <= key.at; });
  if (to == keys.begin()) return to->hand;
  if (to == keys.end()) return keys.back().hand;
  const Key& from = *std::prev(to);
  const float part = (seconds - from.at) / (to->at - from.at);
  return between(from.hand, to->hand, part * part * (3.0f - 2.0f * part));
}

}  // namespace

bool ThrowingHand::update(bool cooking, double seconds) {
  const Phase before = phase_;
  if (cooking)
    phase_ = Phase::held;
  else if (phase_ == Phase::held)
    phase_ = Phase::thrown;
  passed_ = phase_ == before ? passed_ + static_cast<float>(seconds) : 0.0f;
  if (phase_ == Phase::thrown && passed_ >= THROWN) phase_ = Phase::none;
  return phase_ != Phase::none;
}

bool ThrowingHand::cut_short() {
  if (phase_ != Phase::thrown) return false;
  phase_ = Phase::none;
  return true;
}

bool ThrowingHand::holds() const {
  return phase_ == Phase::held || (phase_ == Phase::thrown && passed_ < ZrvThrowableVisuals::IN_HAND);
}

FreeHand ThrowingHand::hand() const {
  return phase_ == Phase::held ? along(RAISE, passed_) : along(THROW, passed_);
}

FreeHand phone_hand(float progress) {
  constexpr FreeHand READ{{0.08f, -0.10f, -0.29f}, {-1.0f, 0.35f, -0.1f}, {-0.2f, 0.1f, 1.0f}};
  constexpr FreeHand AWAY{{0.12f, -0.50f, -0.22f}, {-0.75f, 0.65f, -0.4f}, {-0.2f, 0.5f, 1.0f}};
  constexpr float UP = 0.12f, DOWN = 0.88f;
  const float part = std::clamp(std::min(progress / UP, (1.0f - progress) / (1.0f - DOWN)), 0.0f, 1.0f);
  return between(AWAY, READ, part * part * (3.0f - 2.0f * part));
}

}  // namespace zrv
