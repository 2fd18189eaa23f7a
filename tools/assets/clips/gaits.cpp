#include <cmath>
#include <numbers>

#include "assets/clips/clips.h"

namespace zrv::assets {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// The ankle's way through one cycle, from the moment the foot comes down.
struct Step {
  float phase, z, y, pitch, toes;
};

// Where the foot is between steps, on a smooth closed curve.
Step foot(const std::vector<Step>& steps, float phase) {
  phase -= std::floor(phase);
  const int n = static_cast<int>(steps.size());
  int i = 0;
  while (i + 1 < n && steps[static_cast<std::size_t>(i) + 1].phase <= phase) ++i;
  const auto at = [&](int k) {
    Step s = steps[static_cast<std::size_t>((k + n) % n)];
    s.phase += static_cast<float>(k < 0 ? -1 : k / n);
    return s;
  };
  const Step a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
  const float gap = c.phase - b.phase, t = (phase - b.phase) / gap, t2 = t * t, t3 = t2 * t;
  const auto curve = [&](float Step::* v) {
    const float m0 = (c.*v - a.*v) / (c.phase - a.phase) * gap,
                m1 = (d.*v - b.*v) / (d.phase - b.phase) * gap;
    return (2 * t3 - 3 * t2 + 1) * b.*v + (t3 - 2 * t2 + t) * m0 + (3 * t2 - 2 * t3) * c.*v + (t3 - t2) * m1;
  };
  return {phase, curve(&Step::z), curve(&Step::y), curve(&Step::pitch), curve(&Step::toes)};
}

struct Gait {
  std::string name;
  float seconds;
  float low, bounce, peak;  // hips: metres below rest, up and down, phase of the highest point
  float lean, sway, twist;  // trunk: nod, metres to the standing leg, turn of the hips
  float width;              // of the track, metres from the middle
  glm::vec3 hand_ahead, hand_behind;
  std::vector<Step> steps;
};

Stance gait_at(const Gait& g, float seconds) {
  const float phase = seconds / g.seconds;
  Stance s;
  const float swing = std::cos(phase * TURN);  // 1: the left foot is ahead
  s.hips = {g.sway * std::sin((phase + 0.02f) * TURN),
            -g.low + g.bounce * std::cos((phase - g.peak) * 2 * TURN), 0};
  s.hips_turn = {g.lean * 0.35f, -g.twist * swing, 0.5f * g.sway * std::sin(phase * TURN)};
  s.chest_turn = {g.lean * 0.65f, g.twist * 2.2f * swing, -0.5f * g.sway * std::sin(phase * TURN)};
  s.head_turn = {0.02f, 0, 0};
  const auto leg = [&](LegStance& l, float at) {
    const Step f = foot(g.steps, at);
    l.ankle = {g.width, f.y, f.z};
    l.pitch = f.pitch, l.toes = f.toes;
    l.yaw = 0.06f;
    l.knee = {0.04f, 0.5f, 1};
  };
  leg(s.left_leg, phase);
  leg(s.right_leg, phase + 0.5f);
  const auto arm = [&](ArmStance& a, float ahead) {
    const float t = 0.5f + 0.5f * ahead;
    a.wrist = glm::mix(g.hand_behind, g.hand_ahead, t);
    a.wrist.y -= 0.05f * (1 - ahead * ahead);  // a pendulum hangs lowest in the middle
    a.elbow = {0.35f, -0.25f, -1};
    const glm::vec3 forearm = a.wrist - glm::vec3(0.22f, 1.16f, -0.08f);
    a.fingers = forearm;
    a.palm = {-1, 0, 0.15f};
    a.curl = 0.55f, a.index = 0.5f, a.thumb = 0.5f;
  };
  arm(s.left, -std::cos((phase - 0.03f) * TURN));
  arm(s.right, std::cos((phase - 0.03f) * TURN));
  return s;
}

// clang-format off
const std::vector<Gait> GAITS{
    {"Walk", 1.0f, 0.035f, 0.018f, 0.30f, 0.05f, 0.018f, 0.07f, 0.075f, {0.20f, 1.00f, 0.24f}, {0.25f, 0.96f, -0.16f}, {
        // phase    z       y      pitch  toes
        {0.00f,  0.400f, 0.115f, -0.30f, 0.00f},
        {0.08f,  0.272f, 0.090f, -0.02f, 0.00f},
        {0.20f,  0.080f, 0.090f,  0.00f, 0.00f},
        {0.35f, -0.160f, 0.092f,  0.04f, 0.03f},
        {0.48f, -0.360f, 0.135f,  0.38f, 0.36f},
        {0.58f, -0.470f, 0.215f,  0.85f, 0.50f},
        {0.68f, -0.370f, 0.245f,  0.85f, 0.15f},
        {0.80f,  0.020f, 0.165f,  0.25f, 0.00f},
        {0.92f,  0.390f, 0.150f, -0.25f, 0.00f}}},
    {"Jog_Fwd", 0.625f, 0.060f, 0.034f, 0.42f, 0.16f, 0.008f, 0.10f, 0.065f, {0.14f, 1.26f, 0.27f}, {0.25f, 1.06f, -0.06f}, {
        {0.00f,  0.320f, 0.120f, -0.12f, 0.00f},
        {0.07f,  0.110f, 0.090f,  0.00f, 0.00f},
        {0.16f, -0.160f, 0.092f,  0.06f, 0.05f},
        {0.24f, -0.400f, 0.160f,  0.50f, 0.45f},
        {0.31f, -0.560f, 0.280f,  1.00f, 0.45f},
        {0.43f, -0.600f, 0.470f,  1.45f, 0.10f},
        {0.56f, -0.350f, 0.540f,  1.35f, 0.00f},
        {0.70f,  0.090f, 0.430f,  0.80f, 0.00f},
        {0.84f,  0.430f, 0.270f,  0.10f, 0.00f},
        {0.94f,  0.430f, 0.170f, -0.15f, 0.00f}}},
    {"Sprint", 0.507f, 0.065f, 0.036f, 0.37f, 0.30f, 0.006f, 0.16f, 0.055f, {0.10f, 1.36f, 0.30f}, {0.28f, 1.08f, -0.16f}, {
        {0.00f,  0.300f, 0.130f, -0.05f, 0.00f},
        {0.06f,  0.080f, 0.098f,  0.08f, 0.08f},
        {0.14f, -0.220f, 0.110f,  0.20f, 0.20f},
        {0.21f, -0.480f, 0.215f,  0.80f, 0.60f},
        {0.29f, -0.660f, 0.400f,  1.35f, 0.30f},
        {0.41f, -0.540f, 0.640f,  1.75f, 0.00f},
        {0.54f, -0.160f, 0.660f,  1.45f, 0.00f},
        {0.68f,  0.280f, 0.560f,  0.80f, 0.00f},
        {0.82f,  0.580f, 0.380f,  0.15f, 0.00f},
        {0.93f,  0.500f, 0.210f, -0.10f, 0.00f}}},
    {"Crouch_Fwd", 0.8f, 0.310f, 0.014f, 0.28f, 0.10f, 0.015f, 0.06f, 0.090f, {0.18f, 1.08f, 0.30f}, {0.26f, 1.00f, 0.06f}, {
        {0.00f,  0.400f, 0.105f, -0.15f, 0.00f},
        {0.08f,  0.224f, 0.090f,  0.00f, 0.00f},
        {0.22f, -0.084f, 0.092f,  0.05f, 0.05f},
        {0.33f, -0.326f, 0.140f,  0.45f, 0.43f},
        {0.42f, -0.500f, 0.235f,  0.95f, 0.55f},
        {0.55f, -0.420f, 0.300f,  1.10f, 0.10f},
        {0.72f,  0.060f, 0.240f,  0.45f, 0.00f},
        {0.88f,  0.440f, 0.170f, -0.10f, 0.00f}}},
};
// clang-format on

}  // namespace

std::vector<Movement> gaits() {
  std::vector<Movement> out;
  for (const Gait& g : GAITS)
    out.push_back({g.name, g.seconds, [&g](float t) { return gait_at(g, t); }, true});
  return out;
}

}  // namespace zrv::assets
