/*
 * Lays out contact sheets for judging the assets by eye: bodies, recoloured looks with team cloth,
 * guns in the hand, guns alone, and movements. Each function makes one or more pictures of fixed
 * cells, and for each cell adds posed models and takes a shot at that cell's corner. What belongs
 * in one cell must be added before its take, which uses up the queue. The finished pictures go to
 * the output as PNG files.
 */
#include <algorithm>
#include <cstdio>
#include <glm/gtc/matrix_transform.hpp>
#include <string>

#include "assets/clips/clips.h"
#include "assets/groups.h"
#include "assets/lib/shapes.h"
#include "assets/people/people.h"
#include "assets/people/skeleton.h"
#include "assets/sheet/picture.h"
#include "assets/weapons/guns.h"

namespace zrv::assets {
namespace {

// In radians; a positive angle turns what faces +z towards +x.
glm::mat4 turned(float angle) {
  return glm::rotate(glm::mat4(1), angle, glm::vec3(0, 1, 0));
}

}  // namespace

void people_sheet(Output& out) {
  constexpr int WIDE = 300, HIGH = 620;
  // Nine columns: four turns, the aim pose and four details. The height is counted from people()
  // while the rows below come from all_models(), so the two must match in number.
  Picture picture(WIDE * 9, HIGH * static_cast<int>(people().size()), hex(0xc9ced4));
  const auto clip = [](std::string_view name) {
    // The name must be among the movements, as the result of find is used at once.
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
    // Face, nape, hand and shoes from close by.
    const struct {
      glm::vec3 target;
      float height, turn;
    } details[] = {{{0, 1.67f, 0}, 0.6f, 0.45f},
                   {{0, 1.55f, 0}, 0.8f, 3.6f},
                   {{0.25f, 0.9f, 0}, 0.5f, 0.2f},
                   {{0, 0.12f, 0}, 0.75f, 0.9f}};
    for (const auto& d : details) {
      // x still points at the aim pose's cell here, so it moves on before each shot, not after:
      // the details start at 1500 and the last ends at 2700, the picture's width.
      x += WIDE;
      picture.add(model, rest, turned(d.turn));
      // The ground is drawn only for targets below 1 m, which are the hand and the shoes.
      picture.take({.eye = d.target + glm::vec3(0, 0.15f, 1.4f), .target = d.target, .height = d.height}, x,
                   y, WIDE, HIGH, d.target.y < 1);
    }

    y += HIGH;
  }
  out.write("people.png", png(picture.image()));
}

// The cloth that shows a fighter's side, as the game hangs it on: before face and hip, around both arms.
Model team_cloth(bool woman) {
  Model model;
  // Double sided because take leaves out triangles seen from inside, and the tubes are open at
  // their ends.
  Surface cloth{
      .mesh = {},
      .material = model.add(
          Material{.name = "cloth", .colour = glm::vec4(to_linear(hex(0x3b9eff)), 1), .double_sided = true})};
  const auto tube = [](float bottom, float top, float height) {
    const std::array profile{glm::vec2(bottom, -height / 2), glm::vec2(top, height / 2)};
    return lathe(profile, 14);
  };
  const auto add = [&](const Mesh& mesh, const std::string& bone_name, glm::vec3 at,
                       glm::quat turn = {1, 0, 0, 0}) {
    const Bone& b = bones()[static_cast<std::size_t>(bone(bone_name))];
    // Read from the right: the part is turned, moved by at along the bone's own axes, then carried
    // to where the bone lies at rest. Offsets are thus measured from the joint, not from the
    // ground.
    Mesh part = placed(mesh, glm::translate(glm::mat4(1), b.at) * glm::mat4_cast(b.frame) *
                                 glm::translate(glm::mat4(1), at) * glm::mat4_cast(turn));
    // The whole part hangs on one bone at full weight, so it moves stiffly with it.
    for (Vertex& v : part.vertices)
      v.joints = {static_cast<std::uint8_t>(bone(bone_name))}, v.weights = {1, 0, 0, 0};
    append(cloth.mesh, part);
  };
  // The radius comes to 0.059 for a woman and 0.068 otherwise.
  const float arm = (woman ? 0.057f : 0.066f) + 0.002f;
  add(tube(0.105f, 0.085f, 0.11f), "Head", {0, 0.035f, 0.02f});
  add(box({0.09f, 0.2f, 0.001f}), "Hips", {0.11f, -0.17f, -0.12f});
  for (const char* side : {"LeftUpperArm", "RightUpperArm"})
    add(tube(arm, arm, 0.09f), side, {0, 0.42f * 0.28f, 0});
  cloth.mesh = shaded(cloth.mesh, 1);
  // The cloth gets a skeleton of its own so that the clips which pose a person can pose it too;
  // the node's skin index below refers to it.
  add_skeleton(model);
  Node node{.name = "Cloth"};
  node.surfaces.push_back(std::move(cloth));
  node.skin = 0;
  model.add(std::move(node));
  return model;
}

// Everybody in the stock colours, then in three looks.
void looks_sheet(Output& out) {
  constexpr int WIDE = 260, HIGH = 560;
  // Row 0 passes no look at all, row 1 the default Look, rows 2 and 3 the others. Comparing the
  // first two rows shows whether a default look leaves the stock colours alone.
  constexpr Look LOOKS[] = {
      {}, {0xf0c8a0, 0xc9a040, 0xe8e8e8, 0x404850}, {0x4a2c1a, 0x101010, 0x2f9e6e, 0x6b5a3a}};
  const std::vector<Model>& crowd = all_models();
  Picture picture(WIDE * 9, HIGH * 4, hex(0xc9ced4));
  const Model idle = clip_model(*std::ranges::find(movements(), "Idle", &Movement::name));
  for (int i = 0; i < 9; ++i)
    for (int row = 0; row < 4; ++row) {
      // The nine columns are fixed, so there must be at least nine models.
      const Model& model = crowd[static_cast<std::size_t>(i)];
      picture.add(model, clip_pose(model, idle, "Idle", 0), turned(0.35f),
                  row == 0 ? nullptr : &LOOKS[row - 1]);
      picture.take({.height = 1.95f}, i * WIDE, row * HIGH, WIDE, HIGH);
    }
  // The faces again, from close by.
  Picture faces(WIDE * 9, WIDE * 4, hex(0xc9ced4)), sides(WIDE * 9, HIGH * 2, hex(0xc9ced4));
  for (int i = 0; i < 9; ++i)
    for (int row = 0; row < 4; ++row) {
      const Model& model = crowd[static_cast<std::size_t>(i)];
      faces.add(model, rest_pose(model), turned(0.35f), row == 0 ? nullptr : &LOOKS[row - 1]);
      faces.take({.eye = {0, 1.7f, 1.5f}, .target = {0, 1.70f, 0}, .height = 0.34f}, i * WIDE, row * WIDE,
                 WIDE, WIDE, false);
    }
  for (int i = 0; i < 9; ++i)
    for (int row = 0; row < 2; ++row) {
      // The last two of the nine, i = 7 and 8, get the narrower arm bands, so this depends on the
      // order of all_models.
      const Model &model = crowd[static_cast<std::size_t>(i)], cloth = team_cloth(i > 6);
      // Person and cloth go into the same shot, so they hide and shade one another. Each is posed
      // by the same clip at the same moment and turned alike, or the cloth would leave the body.
      for (const Model* worn : {&model, &cloth})
        sides.add(*worn, clip_pose(*worn, idle, "Idle", 0), turned(row == 0 ? 0.45f : 3.7f));
      sides.take({.height = 1.95f}, i * WIDE, row * HIGH, WIDE, HIGH);
    }
  out.write("sides.png", png(sides.image()));
  out.write("faces.png", png(faces.image()));
  out.write("looks.png", png(picture.image()));
}

// A gun where the game puts it: its barrel continues the forearm.
glm::mat4 in_hand(const Model& person, const Pose& pose, const std::string& side) {
  const auto joint = [&](const std::string& name) {
    // The fourth column of a node's matrix is its place, here in the space of the model before any
    // turn.
    return glm::vec3(pose.nodes[static_cast<std::size_t>(person.find(side + name))][3]);
  };
  const glm::vec3 wrist = joint("Hand"), ahead = glm::normalize(wrist - joint("LowerArm"));
  // A forearm pointing straight up or down would leave no direction to the right; the poses used
  // must avoid that.
  const glm::vec3 right = glm::normalize(glm::cross(ahead, glm::vec3(0, 1, 0))),
                  up = glm::cross(right, ahead);
  // The grip sits 75 mm beyond the wrist and 25 mm below the forearm's line.
  const glm::vec3 grip = wrist + ahead * 0.075f - up * 0.025f;
  // The gun's x axis runs along the forearm, y up and z to the right. These three form a
  // right-handed frame; a mirrored one would flip the winding and the gun would show its insides.
  return glm::mat4(glm::vec4(ahead, 0), glm::vec4(up, 0), glm::vec4(right, 0), glm::vec4(grip, 1));
}

// Every gun in the aim pose: from the front, the side, close up, and through the fighter's own eyes.
void armed_sheet(Output& out) {
  constexpr int SIZE = 420;
  const std::vector<Gun> all = guns();
  Picture picture(SIZE * 5, SIZE * 9, hex(0xc9ced4));
  const Model aim = clip_model(*std::ranges::find(movements(), "Pistol_Aim_Neutral", &Movement::name));
  const std::vector<Model>& crowd = all_models();
  for (int i = 0; i < 9; ++i) {
    const Model& model = crowd[static_cast<std::size_t>(i)];
    const Model& gun = all[static_cast<std::size_t>(i)].model;
    const Pose pose = clip_pose(model, aim, "Pistol_Aim_Neutral", 0);
    const glm::mat4 held = in_hand(model, pose, "Right");
    Model arms = model;
    // For the views through the eyes only the first surface of the last node is kept, so it has to
    // be the one with the arms.
    arms.nodes.back().surfaces.resize(1);
    const glm::vec3 eye = pose.nodes[static_cast<std::size_t>(model.find("Head"))][3];
    const auto take = [&](const Model& who, const Camera& camera, int column, bool ground) {
      // Person and gun are queued again for each camera, since every take empties the queue.
      picture.add(who, pose);
      picture.add(gun, rest_pose(gun), held);
      picture.take(camera, column * SIZE, i * SIZE, SIZE, SIZE, ground);
    };
    take(model, {.eye = {1.8f, 1.5f, 3.2f}, .height = 2.0f}, 0, true);
    take(model, {.eye = {-1.6f, 1.7f, 1.6f}, .target = {-0.05f, 1.42f, 0.4f}, .height = 0.75f}, 1, false);
    take(model, {.eye = {1.6f, 1.3f, 1.4f}, .target = {-0.05f, 1.42f, 0.4f}, .height = 0.75f}, 2, false);
    // Ready and aiming: the arms move against the eye, and what is nearer than 0.2 m isn't drawn.
    int column = 3;
    for (const glm::vec3 offset : {glm::vec3(0.17f, 0.05f, 0.04f), glm::vec3(0.035f, -0.04f, 0.03f)}) {
      const glm::vec3 from = eye + offset;
      // The target lies 4 m ahead along +z, the way the fighters face. A height of 6.14 at that
      // distance gives 2 * atan(0.7675), an angle of about 75 degrees.
      take(arms, {.eye = from, .target = from + glm::vec3(0, 0, 4), .height = 6.14f}, column++, false);
    }
  }
  out.write("armed.png", png(picture.image()));
}

// Draws all weapons at one scale from the right, and from ahead.
void weapons_sheet(Output& out) {
  constexpr int WIDE = 560, HIGH = 210;
  const std::vector<Gun> all = guns();
  Picture picture(WIDE * 3, HIGH * 8, hex(0xc9ced4));
  for (std::size_t i = 0; i < all.size(); ++i) {
    // Each gun takes two cells, one above the other. Gun 4 stands at x = 560, y = 420, with its
    // second view at y = 630. Eight rows thus hold at most twelve guns.
    const int x = static_cast<int>(i % 3) * WIDE, y = static_cast<int>(i / 3) * HIGH * 2;
    // The plain models point along -z.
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

// A row for each movement, six on a picture: eight moments from the side, four from the front.
void clips_sheet(Output& out) {
  constexpr int SIZE = 260, ROWS = 6;
  const Model model = model_of(people()[1]), gun = guns()[0].model;
  // The last picture may have fewer than six movements; its remaining rows stay plain background.
  for (std::size_t first = 0; first < movements().size(); first += ROWS) {
    Picture picture(SIZE * 12, SIZE * ROWS, hex(0xc9ced4));
    for (std::size_t row = 0; row < ROWS && first + row < movements().size(); ++row) {
      const Movement& m = movements()[first + row];
      const Model clip = clip_model(m);
      for (int i = 0; i < 12; ++i) {
        // The side views step through eighths, from 0 to 0.875 of the clip. The front views take
        // 0.05, 0.30, 0.55 and 0.80, just off the moments of the side views. In a clip of 2 s, i =
        // 3 shows 0.75 s and i = 9 shows 0.6 s.
        const float part = i < 8 ? static_cast<float>(i) / 8 : static_cast<float>(i - 8) / 4 + 0.05f;
        const Pose pose = clip_pose(model, clip, m.name, m.seconds * part);
        const glm::mat4 turn = turned(i < 8 ? 1.35f : 0.35f);
        picture.add(model, pose, turn);
        // in_hand answers in the person's own space, so the same turn has to be applied on top of
        // it.
        if (m.name.starts_with("Pistol"))
          picture.add(gun, rest_pose(gun), turn * in_hand(model, pose, "Right"));
        picture.take({.height = 2.05f}, i * SIZE, static_cast<int>(row) * SIZE, SIZE, SIZE);
      }
    }
    // first is a multiple of six, which numbers the files 0, 1, 2 without gaps.
    out.write("clips_" + std::to_string(first / ROWS) + ".png", png(picture.image()));
  }
}

}  // namespace zrv::assets
