#include <glm/gtc/matrix_transform.hpp>
#include <string>

#include "assets/groups.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

// Barrel along +x, grip at the origin.
struct Gun {
  const char* path;
  float front, rear, bottom, top;
};

// clang-format off
constexpr Gun GUNS[] = {
    //                       front   rear   bottom   top
    {"UGP/Pistol_1",         0.148f, 0.052f, 0.064f, 0.071f},
    {"UGP/Pistol_2",         0.199f, 0.071f, 0.086f, 0.079f},
    {"UGP/SubmachineGun_1",  0.259f, 0.081f, 0.121f, 0.079f},
    {"UGP/AssaultRifle_1",   0.609f, 0.271f, 0.158f, 0.102f},
    {"UGP/AssaultRifle_2",   0.607f, 0.233f, 0.154f, 0.096f},
    {"UGP/AssaultRifle_4",   0.654f, 0.296f, 0.167f, 0.104f},
    {"UGP/Shotgun_SawedOff", 0.420f, 0.180f, 0.100f, 0.080f},
    {"UGP/Shotgun_1",        0.680f, 0.320f, 0.120f, 0.080f},
    {"UGP/Shotgun_ShortStock", 0.620f, 0.280f, 0.120f, 0.080f},
    {"sidearm",              0.148f, 0.052f, 0.064f, 0.071f},
    {"rifle",                0.609f, 0.271f, 0.158f, 0.102f},
    {"close",                0.680f, 0.320f, 0.120f, 0.080f},
};
// clang-format on

Model crude(const Gun& gun) {
  Model model;
  Surface steel{
      .mesh = {},
      .material = model.add(Material{
          .name = "gun_metal", .colour = {0.06f, 0.06f, 0.07f, 1}, .metallic = 0.8f, .roughness = 0.4f})};
  const float length = gun.front + gun.rear;
  Mesh barrel = bevelled_box({length, gun.top, 0.035f}, 0.004f);
  steel.mesh = placed(std::move(barrel),
                      glm::translate(glm::mat4(1), glm::vec3((gun.front - gun.rear) / 2, gun.top / 2, 0)));
  append(steel.mesh, placed(bevelled_box({0.035f, gun.bottom, 0.03f}, 0.004f),
                            glm::translate(glm::mat4(1), glm::vec3(0, -gun.bottom / 2, 0))));
  steel.mesh = shaded(steel.mesh, 0.6f);
  // The plain slot models point along -z.
  if (std::string_view(gun.path).find('/') == std::string_view::npos)
    steel.mesh = placed(std::move(steel.mesh), glm::rotate(glm::mat4(1), 1.5707963f, glm::vec3(0, 1, 0)));
  Node node{.name = "gun"};
  node.surfaces = {std::move(steel)};
  model.add(std::move(node));
  return model;
}

}  // namespace

void make_weapons(Output& out) {
  for (const Gun& gun : GUNS) out.write("Art/Weapons/" + std::string(gun.path) + ".glb", crude(gun));
}

}  // namespace zrv::assets
