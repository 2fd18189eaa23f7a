#include "assets/clips/keys.h"

#include <algorithm>
#include <array>
#include <bit>

namespace zrv::assets {
namespace {

// A stance is nothing but numbers, so a curve through stances is a curve through each of them.
using Numbers = std::array<float, sizeof(Stance) / sizeof(float)>;

Stance curve(const Key& before, const Key& from, const Key& to, const Key& after, float seconds) {
  const auto a = std::bit_cast<Numbers>(before.stance), b = std::bit_cast<Numbers>(from.stance),
             c = std::bit_cast<Numbers>(to.stance), d = std::bit_cast<Numbers>(after.stance);
  const float gap = std::max(to.at - from.at, 1e-5f), t = std::clamp((seconds - from.at) / gap, 0.0f, 1.0f),
              t2 = t * t, t3 = t2 * t;
  Numbers out{};
  for (std::size_t i = 0; i < out.size(); ++i) {
    const float step = c[i] - b[i];
    // The curve never swings beyond a key: hands would go through what they hold.
    const auto tangent = [&](float first, float last, float span, float other) {
      if (other * step <= 0 || span <= 0) return 0.0f;
      const float limit = 2.5f * std::min(std::abs(step), std::abs(other));
      return std::clamp((last - first) / span * gap, -limit, limit);
    };
    const float m0 = tangent(a[i], c[i], to.at - before.at, b[i] - a[i]),
                m1 = tangent(b[i], d[i], after.at - from.at, d[i] - c[i]);
    out[i] =
        (2 * t3 - 3 * t2 + 1) * b[i] + (t3 - 2 * t2 + t) * m0 + (3 * t2 - 2 * t3) * c[i] + (t3 - t2) * m1;
  }
  return std::bit_cast<Stance>(out);
}

}  // namespace

Stance along(const std::vector<Key>& keys, float seconds) {
  const auto next = std::ranges::upper_bound(keys, seconds, {}, &Key::at);
  if (next == keys.begin()) return keys.front().stance;
  if (next == keys.end()) return keys.back().stance;
  const auto from = next - 1;
  return curve(from == keys.begin() ? *from : *(from - 1), *from, *next,
               next + 1 == keys.end() ? *next : *(next + 1), seconds);
}

}  // namespace zrv::assets
