#include "client/weapons/phone_screen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>
#include <string>

#include "client/menu/icons.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr int WIDTH = 240, HEIGHT = 480;
constexpr float RINGS = 0.12f, CONNECTED = 0.62f;  // of the progress
constexpr Color WHITE{}, GREEN = Color::hex(0x7dff7a), HANG_UP = Color::hex(0xe5302a);
constexpr Vec2f MIDDLE{120.0f, 150.0f};

struct Contact {
  CallIn kind;
  std::string_view name, subtitle, quote;
  Color accent;
};
// clang-format off
constexpr std::array<Contact, 4> CONTACTS{{
    {CallIn::snitch,  "THE SNITCH", "Whisper · corner store",  "\"Sending you the spots now...\"", Color::hex(0xff5a4a)},
    {CallIn::homies,  "THE HOMIES", "Dex & Roller · the Block", "\"Say less. We rollin' up.\"",    Color::hex(0x7dff7a)},
    {CallIn::driveby, "DRIVE-BY",   "Smokes · '64 droptop",     "\"Stay off the street, fam.\"",    Color::hex(0xffc845)},
    {CallIn::hero,    "THE HERO",   "No number · on the way",   "\"Give me ten seconds.\"",         Color::hex(0xc08bff)},
}};
// clang-format on

const Contact& contact_of(CallIn kind) {
  const auto* found = std::ranges::find(CONTACTS, kind, &Contact::kind);
  return found == CONTACTS.end() ? CONTACTS[0] : *found;
}

Font sized(float size) {
  return {.size = size};
}

void centred(Canvas& canvas, float y, std::string_view words, float size, const Color& color) {
  canvas.text({WIDTH * 0.5f, y}, words, sized(size), color, {}, Align::centre);
}

std::string time_of_day(double unix_seconds) {
  const auto now = static_cast<std::time_t>(unix_seconds);
  std::tm local{};
  localtime_r(&now, &local);
  const int hour = local.tm_hour % 12, minute = local.tm_min;
  return std::to_string(hour == 0 ? 12 : hour) + (minute < 10 ? ":0" : ":") + std::to_string(minute);
}

void draw_status(Canvas& canvas, double unix_seconds) {
  const Color ink = WHITE.alpha(0.85f);
  canvas.text({14, 22}, time_of_day(unix_seconds), sized(15), ink);
  for (int bar = 0; bar < 4; ++bar) {
    const float height = 4.0f * static_cast<float>(bar + 1);
    canvas.rect({{180.0f + 7.0f * static_cast<float>(bar), 22.0f - height}, {5.0f, height}}, ink);
  }
  canvas.rect_outline({{212, 10}, {18, 10}}, ink, 1.5f);
  canvas.rect({{214, 12}, {11, 6}}, GREEN);
}

void draw_favourites(Canvas& canvas, CallIn called) {
  canvas.text({16, 62}, "Favorites", sized(22), WHITE);
  Vec2f corner(10, 84);
  for (const Contact& contact : CONTACTS) {
    canvas.rect({corner, {220, 56}}, WHITE.alpha(contact.kind == called ? 0.16f : 0.05f));
    ZrvHudWidgets::draw_icon(canvas, text(contact.kind), corner + Vec2f(30, 28), 16, contact.accent);
    canvas.text(corner + Vec2f(56, 24), contact.name, sized(17), WHITE);
    canvas.text(corner + Vec2f(56, 44), contact.subtitle, sized(13), WHITE.alpha(0.6f));
    corner.y += 62;
  }
}

void draw_ringing(Canvas& canvas, const Color& accent, float now) {
  for (int ring = 0; ring < 3; ++ring) {
    const float phase = std::fmod(now * 1.4f + static_cast<float>(ring) / 3.0f, 1.0f);
    canvas.ring(MIDDLE, 48.0f + 60.0f * phase, accent.alpha(0.6f * (1.0f - phase)), 3.0f);
  }
  const auto dots = static_cast<std::size_t>(1 + static_cast<int>(now * 3.0f) % 3);
  centred(canvas, 306, "Calling" + std::string(dots, '.'), 17, WHITE.alpha(0.9f));
}

void draw_talk(Canvas& canvas, const Contact& contact, float now, float progress) {
  canvas.ring(MIDDLE, 54, GREEN, 3);
  const int seconds = std::min(9, static_cast<int>((progress - CONNECTED) * 12.0f));
  centred(canvas, 306, "CONNECTED  0:0" + std::to_string(seconds), 16, GREEN);
  for (int bar = 0; bar < 21; ++bar) {
    const float i = static_cast<float>(bar);
    const float height =
        6.0f + 26.0f * std::abs(std::sin(now * 9.0f + 0.7f * i) * std::sin(now * 2.3f + 0.31f * i));
    canvas.rect({{15.0f + 10.0f * i, 340.0f - height * 0.5f}, {6, height}}, contact.accent.alpha(0.9f));
  }
  centred(canvas, 384, contact.quote, 15, WHITE.alpha(0.85f));
}

void draw_buttons(Canvas& canvas) {
  canvas.disc({120, 432}, 24, HANG_UP);
  canvas.line({109, 434}, {131, 434}, WHITE, 4);
  for (const float x : {46.0f, 194.0f}) canvas.disc({x, 432}, 18, WHITE.alpha(0.12f));
}

}  // namespace

ZrvPhoneScreen::ZrvPhoneScreen(const Clock& clock)
    : Node3D("Phone"),
      clock_(clock),
      picture_(add<DrawnPicture>("Picture", WIDTH, HEIGHT, [this](Canvas& canvas) { draw(canvas); })) {
  add<MeshNode>("Case", box_mesh({0.074f, 0.152f, 0.009f}),
                plain_material({0.035f, 0.04f, 0.045f}, 0.6f, 0.25f));
  add<MeshNode>("Bezel", box_mesh({0.076f, 0.154f, 0.006f}), plain_material({0.55f, 0.55f, 0.6f}, 1.0f, 0.2f))
      .set_position({0, 0, -0.001f});
  const MaterialPtr lit = plain_material({});
  lit->lit = false;
  lit->color = {0, 0, 0};
  lit->emission = {1, 1, 1};
  lit->emission_energy = 1.3f;
  lit->emission_texture = picture_.picture();
  add<MeshNode>("Screen", quad_mesh({0.066f, 0.138f}), lit).set_position({0, 0, 0.0047f});
  auto& glow = add<Light>("Glow");
  glow.set_position({0, 0, 0.05f});
  glow.color = {0.55f, 0.85f, 1.0f};
  glow.energy = 0.08f;  // so near to a hand
  glow.range = 0.6f;
}

void ZrvPhoneScreen::show_call(CallIn kind, float progress) {
  kind_ = kind;
  progress_ = progress;
  picture_.drawing = on_screen();
}

void ZrvPhoneScreen::draw(Canvas& canvas) const {
  constexpr int BANDS = 24;
  const Contact& contact = contact_of(kind_);
  const Color dark = contact.accent.scaled(0.18f);
  canvas.rect({{0, 0}, {WIDTH, HEIGHT}}, {0.04f, 0.05f, 0.07f});
  for (int band = 0; band < BANDS; ++band) {
    const float part = static_cast<float>(band) / BANDS;
    canvas.rect({{0, HEIGHT * part}, {WIDTH, 21}}, mix(dark, {0.02f, 0.02f, 0.03f}, part));
  }
  draw_status(canvas, clock_.unix_seconds());
  if (progress_ < RINGS) return draw_favourites(canvas, kind_);
  // Of the last hours only, so that it stays exact in single precision.
  const float now = static_cast<float>(clock_.ms() % 10'000'000) * 1e-3f;
  if (progress_ < CONNECTED)
    draw_ringing(canvas, contact.accent, now);
  else
    draw_talk(canvas, contact, now, progress_);
  canvas.disc(MIDDLE, 46, contact.accent.scaled(0.45f));
  ZrvHudWidgets::draw_icon(canvas, text(kind_), MIDDLE, 30, mix(contact.accent, WHITE, 0.3f));
  centred(canvas, 250, contact.name, 28, WHITE);
  centred(canvas, 274, contact.subtitle, 15, WHITE.alpha(0.65f));
  draw_buttons(canvas);
}

}  // namespace zrv
