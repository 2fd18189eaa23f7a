// The houses as the game dresses them when it loads the block, for pictures that are taken without the game.
#include <cmath>

#include "assets/street/street.h"

namespace zrv::assets {
namespace {

struct Piece {
  Look look;
  glm::vec3 middle, size;  // in the face's frame: along, up, outwards
  glm::vec4 colour;
  float tilt = 0;
};

void put(Scene& scene, const HouseFace& face, const Piece& p) {
  const float c = std::cos(p.tilt), s = std::sin(p.tilt);
  const glm::mat4 lean(1, 0, 0, 0, 0, c, s, 0, 0, -s, c, 0, 0, 0, 0, 1);
  scene.add("Facades", p.look, coloured(box(p.size), p.colour), face.frame * moved_to(p.middle) * lean);
}

void frame(Scene& scene, const HouseFace& face, glm::vec3 middle, glm::vec3 size, glm::vec4 colour) {
  const float bar = size.x * 0.06f, sill = size.y * 0.06f;
  for (const float side : {-1.0f, 1.0f}) {
    put(scene, face,
        {Look::concrete, middle + glm::vec3(side * (size.x - bar) / 2, 0, 0), {bar, size.y, size.z}, colour});
    put(scene, face,
        {Look::concrete,
         middle + glm::vec3(0, side * (size.y - sill) / 2, 0),
         {size.x, sill, size.z},
         colour});
  }
}

void dress(Scene& scene, const HouseFace& face, int house) {
  constexpr std::uint32_t BRICKS[] = {0xa06450, 0x82604c, 0x99574d, 0xb07c60},
                          PAINTS[] = {0x2b6665, 0x3c4a5b, 0x723f43, 0x65704a};
  const glm::vec4 clay = tint(BRICKS[house]), coat = tint(PAINTS[house]), cream = tint(0xc9c2ac);
  const float w = face.width;
  // Brick between the openings.
  constexpr float SPANS[][4] = {{-0.5f, -0.3f, 0.2f, 2.45f},   {0.3f, 0.5f, 0.2f, 2.45f},
                                {-0.5f, -0.34f, 2.45f, 3.65f}, {0.34f, 0.5f, 2.45f, 3.65f},
                                {-0.5f, -0.35f, 3.65f, 5.35f}, {-0.15f, 0.15f, 3.65f, 5.35f},
                                {0.35f, 0.5f, 3.65f, 5.35f},   {-0.5f, 0.5f, 5.35f, 5.8f}};
  for (const auto& s : SPANS)
    put(scene, face,
        {Look::brick,
         {(s[0] + s[1]) / 2 * w, (s[2] + s[3]) / 2, -0.2f},
         {(s[1] - s[0]) * w, s[3] - s[2], 0.4f},
         clay});
  put(scene, face, {Look::brick, {0, 3, -0.72f}, {w - 0.6f, 5.8f, 0.04f}, clay});
  for (const float x : {-w / 4, w / 4}) {
    frame(scene, face, {x, 4.5f, -0.2f}, {0.2f * w, 1.7f, 0.4f}, cream);
    put(scene, face, {Look::glass, {x, 4.5f, -0.35f}, {0.184f * w, 1.564f, 0.04f}, tint(0xffffff)});
    put(scene, face, {Look::plain, {x, 3.62f, -0.12f}, {0.22f * w, 0.1f, 0.24f}, cream});
    put(scene, face, {Look::plain, {x, 4.5f, -0.24f}, {0.184f * w, 0.075f, 0.08f}, cream});
  }
  frame(scene, face, {0, 1.325f, -0.1f}, {0.6f * w, 2.25f, 0.2f}, cream);
  const float door = house % 2 ? 0.7f : -0.7f;
  put(scene, face, {Look::plain, {door, 1.325f, -0.035f}, {1.08f, 1.94f, 0.03f}, coat * 1.2f});
  put(scene, face, {Look::plain, {door + 0.6f, 1.325f, -0.1f}, {0.075f, 2.07f, 0.1f}, cream});
  put(scene, face, {Look::plain, {0, 3.35f, -0.055f}, {0.68f * w, 0.52f, 0.03f}, coat});
  put(scene, face, {Look::plain, {0, 2.62f, -0.4f + 0.8f}, {0.66f * w, 0.07f, 0.78f}, coat * 1.3f, 0.55f});
  put(scene, face, {Look::concrete, {0, 5.9f, 0}, {w, 0.2f, 0.08f}, cream});
  put(scene, face, {Look::concrete, {0, 0.1f, 0}, {w, 0.2f, 0.08f}, cream * 0.8f});
}

}  // namespace

void add_facades(Scene& scene, const ZrvMapData& map) {
  int house = 0;
  for (const MapBuilding& building : map.buildings) {
    for (const HouseFace& face : faces_of(building.rect)) dress(scene, face, house % 4);
    house++;
  }
  for (const MapSolid& solid : map.solids)
    if (solid.name == "CoverWall" || solid.name == "LowWall")
      scene.add("Facades", Look::concrete, coloured(bevelled_box(glm::vec3(solid.b), 0.05f), tint(0x9aa3ac)),
                moved_to(glm::vec3(solid.a)));
  constexpr glm::vec2 HOUSES[] = {{-68, -26}, {-68, 0}, {-68, 26}, {68, -26}, {68, 0}, {68, 26},
                                  {-28, -53}, {0, -53}, {28, -53}, {-28, 53}, {0, 53}, {28, 53}};
  for (const glm::vec2 at : HOUSES) {
    scene.add("Facades", Look::brick, coloured(box({12, 9, 10}), tint(0xc8c0b8)),
              moved_to({at.x, 4.5f, at.y}));
    for (const HouseFace& face : faces_of({at.x - 6, at.y - 5, 12, 10}))
      for (const float y : {1.65f, 4.35f, 7.05f})
        for (const float x : {-1.0f, 0.0f, 1.0f}) {
          put(scene, face,
              {Look::plain, {x * face.width / 3, y, 0.015f}, {1.65f, 1.8f, 0.04f}, tint(0xc1b89c)});
          put(scene, face,
              {Look::glass, {x * face.width / 3, y, 0.04f}, {1.4f, 1.55f, 0.03f}, tint(0xffffff)});
          put(scene, face,
              {Look::metal, {x * face.width / 3, y, 0.065f}, {0.065f, 1.55f, 0.025f}, tint(0x263039)});
        }
  }
}

}  // namespace zrv::assets
