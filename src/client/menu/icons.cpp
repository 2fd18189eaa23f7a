#include "client/menu/icons.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>
#include <utility>
#include <vector>

namespace zrv::ZrvHudWidgets {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

// Draws around the icon's centre in parts of its radius. Widths are in strokes.
class Pen {
 public:
  Pen(Canvas& canvas, const Vec2f& centre, float radius, const Color& color)
      : color_(color), canvas_(canvas), centre_(centre), radius_(radius) {}

  void disc(const Vec2f& at, float radius) const { disc(at, radius, color_); }
  void disc(const Vec2f& at, float radius, const Color& color) const {
    canvas_.disc(place(at), radius * radius_, color);
  }
  void dot(const Vec2f& at, float strokes) const { canvas_.disc(place(at), strokes * stroke_, color_); }
  void arc(const Vec2f& at, float radius, float from, float to, float strokes = 1.0f) const {
    canvas_.arc(place(at), radius * radius_, from, to, color_, strokes * stroke_);
  }
  void ring(const Vec2f& at, float radius, float strokes = 1.0f) const {
    arc(at, radius, 0.0f, Canvas::WHOLE_TURN, strokes);
  }
  void line(const std::vector<Vec2f>& points, float strokes = 1.0f) const { line(points, strokes, color_); }
  void line(const std::vector<Vec2f>& points, float strokes, const Color& color) const {
    canvas_.polyline(place(points), color, strokes * stroke_);
  }
  void outline(const std::vector<Vec2f>& points) const {
    canvas_.polyline(place(points), color_, stroke_, true);
  }
  void frame(const Vec2f& from, const Vec2f& size) const {
    outline({from, {from.x + size.x, from.y}, from + size, {from.x, from.y + size.y}});
  }
  void rect(const Vec2f& from, const Vec2f& size) const {
    canvas_.rect({place(from), size * radius_}, color_);
  }
  void polygon(const std::vector<Vec2f>& points) const { canvas_.polygon(place(points), color_); }

 private:
  Vec2f place(const Vec2f& at) const { return centre_ + at * radius_; }
  std::vector<Vec2f> place(std::vector<Vec2f> points) const {
    for (Vec2f& point : points) point = place(point);
    return points;
  }

  Color color_;
  Canvas& canvas_;
  Vec2f centre_;
  float radius_;
  float stroke_ = std::max(2.0f, 0.16f * radius_);
};

constexpr Vec2f MIDDLE{0.0f, 0.0f};
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.45f};
constexpr Color TYRE{0.0f, 0.0f, 0.0f, 0.85f};

void fire(const Pen& pen) {
  pen.ring(MIDDLE, 0.62f);
  for (const Vec2f& way : {Vec2f{1, 0}, {0, 1}, {-1, 0}, {0, -1}}) pen.line({way * 0.25f, way * 0.95f});
  pen.dot(MIDDLE, 0.7f);
}

void grenade(const Pen& pen) {
  pen.disc({0, 0.12f}, 0.5f);
  pen.rect({-0.18f, -0.62f}, {0.36f, 0.22f});
  pen.ring({0.32f, -0.6f}, 0.16f, 0.7f);
  for (const float y : {-0.08f, 0.12f, 0.32f}) pen.line({{-0.45f, y}, {0.45f, y}}, 0.5f, SHADE);
}

void medkit(const Pen& pen) {
  pen.frame({-0.6f, -0.45f}, {1.2f, 0.9f});
  pen.polygon({{-0.12f, -0.32f},
               {0.12f, -0.32f},
               {0.12f, -0.12f},
               {0.32f, -0.12f},
               {0.32f, 0.12f},
               {0.12f, 0.12f},
               {0.12f, 0.32f},
               {-0.12f, 0.32f},
               {-0.12f, 0.12f},
               {-0.32f, 0.12f},
               {-0.32f, -0.12f},
               {-0.12f, -0.12f}});
}

void view(const Pen& pen) {
  pen.disc({0, -0.3f}, 0.22f);
  pen.arc({0, 0.42f}, 0.42f, PI, 2 * PI);
  pen.arc(MIDDLE, 0.85f, -0.25f * PI, 0.25f * PI, 0.8f);
  pen.arc(MIDDLE, 0.85f, 0.75f * PI, 1.25f * PI, 0.8f);
}

void aim(const Pen& pen) {
  pen.ring(MIDDLE, 0.7f);
  pen.ring(MIDDLE, 0.28f, 0.8f);
}

void reload(const Pen& pen) {
  constexpr float START = -0.15f * PI;
  pen.arc(MIDDLE, 0.6f, START, 1.35f * PI);
  const Vec2f tip = 0.6f * Vec2f{std::cos(START), std::sin(START)};
  pen.polygon({tip + Vec2f{-0.28f, -0.05f}, tip + Vec2f{0.18f, -0.18f}, tip + Vec2f{0.02f, 0.3f}});
}

void jump(const Pen& pen) {
  pen.polygon({{0, -0.7f}, {0.55f, 0}, {0.2f, 0}, {0.2f, 0.6f}, {-0.2f, 0.6f}, {-0.2f, 0}, {-0.55f, 0}});
}

void sprint(const Pen& pen) {
  for (const float x : {-0.35f, 0.07f}) pen.line({{x, -0.5f}, {x + 0.38f, 0}, {x, 0.5f}}, 1.2f);
}

void info(const Pen& pen) {
  pen.ring(MIDDLE, 0.62f);
  pen.line({{0, -0.05f}, {0, 0.35f}});
  pen.dot({0, -0.3f}, 0.8f);
}

void menu(const Pen& pen) {
  for (const float y : {-0.38f, 0.0f, 0.38f}) pen.line({{-0.5f, y}, {0.5f, y}});
}

void phone(const Pen& pen) {
  pen.frame({-0.36f, -0.62f}, {0.72f, 1.24f});
  pen.line({{-0.12f, 0.44f}, {0.12f, 0.44f}});
}

void hero(const Pen& pen) {
  std::vector<Vec2f> star;
  for (int i = 0; i < 10; ++i) {
    const float angle = Canvas::UPWARDS + static_cast<float>(i) * PI / 5;
    star.push_back((i % 2 == 0 ? 0.8f : 0.35f) * Vec2f{std::cos(angle), std::sin(angle)});
  }
  pen.polygon(star);
}

void snitch(const Pen& pen) {
  // Right to left along the upper lid and back along the lower one, without the corners twice.
  std::vector<Vec2f> eye;
  for (int i = 0; i < 32; ++i) {
    const float angle = static_cast<float>(i) * PI / 16;
    eye.emplace_back(0.75f * std::cos(angle), -0.45f * std::sin(angle));
  }
  pen.outline(eye);
  pen.disc(MIDDLE, 0.22f);
}

void homies(const Pen& pen) {
  for (const float x : {-0.32f, 0.32f}) {
    pen.disc({x, -0.25f}, 0.18f);
    pen.arc({x, 0.35f}, 0.32f, PI, 2 * PI, 1.4f);
  }
}

void driveby(const Pen& pen) {
  pen.polygon({{-0.75f, 0.15f},
               {-0.6f, -0.1f},
               {-0.3f, -0.38f},
               {0.3f, -0.38f},
               {0.55f, -0.1f},
               {0.78f, 0},
               {0.78f, 0.25f},
               {-0.75f, 0.25f}});
  for (const Vec2f& wheel : {Vec2f{-0.42f, 0.3f}, {0.45f, 0.3f}}) {
    pen.disc(wheel, 0.16f, TYRE);
    pen.ring(wheel, 0.16f, 0.6f);
  }
}

void crouch(const Pen& pen) {
  pen.disc({-0.05f, -0.48f}, 0.17f);
  pen.line({{-0.12f, -0.28f}, {-0.28f, 0.08f}, {0.18f, 0.12f}, {0.12f, 0.55f}}, 1.2f);
  pen.line({{-0.28f, 0.08f}, {-0.42f, 0.55f}}, 1.2f);
  pen.line({{0.38f, -0.25f}, {0.55f, -0.05f}, {0.72f, -0.25f}});
}

void mount(const Pen& pen) {
  pen.line({{-0.7f, -0.18f}, {0.75f, -0.18f}}, 1.4f);
  pen.rect({-0.45f, -0.36f}, {0.55f, 0.34f});
  for (const float x : {-0.5f, 0.35f, -0.1f}) pen.line({{-0.1f, 0}, {x, 0.62f}});
}

void shield(const Pen& pen) {
  pen.polygon({{-0.8f, -0.85f}, {0.8f, -0.85f}, {0.75f, 0.1f}, {0.0f, 1.0f}, {-0.75f, 0.1f}});
}

constexpr std::pair<std::string_view, void (*)(const Pen&)> ICONS[] = {
    {"fire", fire},     {"grenade", grenade}, {"medkit", medkit}, {"view", view},     {"aim", aim},
    {"reload", reload}, {"jump", jump},       {"sprint", sprint}, {"info", info},     {"menu", menu},
    {"phone", phone},   {"hero", hero},       {"snitch", snitch}, {"homies", homies}, {"driveby", driveby},
    {"crouch", crouch}, {"mount", mount},     {"shield", shield},
};

}  // namespace

void draw_icon(Canvas& canvas, std::string_view icon, const Vec2f& centre, float radius, const Color& color) {
  const Pen pen(canvas, centre, radius, color);
  const auto* found = std::ranges::find(ICONS, icon, [](const auto& row) { return row.first; });
  if (found != std::end(ICONS)) return found->second(pen);
  pen.disc(MIDDLE, 0.2f);
}

}  // namespace zrv::ZrvHudWidgets
