#include <algorithm>
#include <cstdio>
#include <glm/gtc/matrix_transform.hpp>
#include <string>

#include "assets/clips/clips.h"
#include "assets/groups.h"
#include "assets/people/people.h"
#include "assets/sheet/picture.h"
#include "assets/weapons/guns.h"

namespace zrv::assets {
namespace {

glm::mat4 turned(float angle) {
  return glm::rotate(glm::mat4(1), angle, glm::vec3(0, 1, 0));
}

}  // namespace

void people_sheet(Output& out) {
  constexpr int WIDE = 300, HIGH = 620;
  Picture picture(WIDE * 6, HIGH * static_cast<int>(people().size()), hex(0xc9ced4));
  const auto clip = [](std::string_view name) {
    return clip_model(*std::ranges::find(movements(), name, &Movement::name));
  };
  const Model idle = clip("Idle"), aim = clip("Pistol_Aim_Neutral");
  int y = 0;
  for (const Model& model : all_models()) {
    std::printf("%s: %zu triangles\n", model.nodes.back().name.c_str(), triangle_count(model));
    const Pose rest = clip_pose(model, idle, "Idle", 0);
    int x = 0;
    for (const float angle : {0.0f, 0.6f, 1.57f, 3.5f}) {
      picture.add(model, rest, turned(angle));
      picture.take({.height = 1.95f}, x, y, WIDE, HIGH);
      x += WIDE;
    }
    picture.add(model, clip_pose(model, aim, "Pistol_Aim_Neutral", 0), turned(0.7f));
    picture.take({.height = 1.95f}, x, y, WIDE, HIGH);
    picture.add(model, rest, turned(0.45f));
    picture.take({.eye = {0, 1.7f, 1.2f}, .target = {0, 1.67f, 0}, .height = 0.6f}, x + WIDE, y, WIDE, HIGH,
                 false);
    y += HIGH;
  }
  out.write("people.png", png(picture.image()));
}

// All at one scale from the right, and from ahead.
void weapons_sheet(Output& out) {
  constexpr int WIDE = 560, HIGH = 210;
  const std::vector<Gun> all = guns();
  Picture picture(WIDE * 3, HIGH * 8, hex(0xc9ced4));
  for (std::size_t i = 0; i < all.size(); ++i) {
    const int x = static_cast<int>(i % 3) * WIDE, y = static_cast<int>(i / 3) * HIGH * 2;
    // The plain ones point along -z.
    const glm::mat4 turn = all[i].file.starts_with("UGP") ? glm::mat4(1) : turned(-1.5707963f);
    picture.add(all[i].model, rest_pose(all[i].model), turn);
    picture.take({.eye = {0.18f, 0, 3}, .target = {0.18f, -0.02f, 0}, .height = 0.40f, .flat = true}, x, y,
                 WIDE, HIGH, false);
    picture.add(all[i].model, rest_pose(all[i].model), turn);
    picture.take({.eye = {1.6f, 0.9f, 1.9f}, .target = {0.16f, -0.02f, 0}, .height = 0.40f, .flat = true}, x,
                 y + HIGH, WIDE, HIGH, false);
  }
  out.write("weapons.png", png(picture.image()));
}

// A row for each movement: six moments from the side, two from the front.
void clips_sheet(Output& out) {
  const Model model = model_of(people().front());
  constexpr int SIZE = 230;
  Picture picture(SIZE * 8, SIZE * static_cast<int>(movements().size()), hex(0xc9ced4));
  int y = 0;
  for (const Movement& m : movements()) {
    const Model clip = clip_model(m);
    for (int i = 0; i < 8; ++i) {
      const float at = m.seconds * (i < 6 ? static_cast<float>(i) / 6 : i == 6 ? 0.05f : 0.55f);
      picture.add(model, clip_pose(model, clip, m.name, at), turned(i < 6 ? 1.35f : 0.3f));
      picture.take({}, i * SIZE, y, SIZE, SIZE);
    }
    y += SIZE;
  }
  out.write("clips.png", png(picture.image()));
}

}  // namespace zrv::assets
