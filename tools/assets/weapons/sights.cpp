#include "assets/weapons/sights.h"

namespace zrv::assets {

using enum Stuff;

void notch(Gunsmith& g, float x, Span y, float wide, float gap) {
  for (const float side : {-1.0f, 1.0f}) {
    const float z = side * (wide + gap) / 4;
    g.block(dark_metal, {x, x + 0.007f}, y, (wide - gap) / 2, 0.0006f, z);
    g.bar(steel_metal, {x - 0.0004f, x + 0.001f}, y.to - 0.0026f, 0.0010f, 0, z, 8);
  }
}

void peep(Gunsmith& g, float x, float base, float y) {
  g.ring(dark_metal, {x, x + 0.004f}, y, 0.0122f, 0.0106f);
  // Wide enough to stay when small things go, or the ring would float.
  g.block(dark_metal, {x - 0.003f, x + 0.007f}, {base, y - 0.0112f}, 0.006f, 0.001f);
  g.block(dark_metal, {x - 0.010f, x + 0.014f}, {base - 0.004f, base + 0.003f}, 0.020f, 0.0015f);
}

void reflex(Gunsmith& g, float x, float base, float y) {
  constexpr float WIDE = 0.036f, WALL = 0.0022f;
  const float top = y + 0.014f;
  g.block(dark_metal, {x - 0.030f, x + 0.012f}, {base, y - 0.0150f}, 0.026f, 0.002f);
  g.screw(x - 0.012f, base + 0.004f, 0.026f, 0.003f);
  g.block(dark_metal, {x, x + 0.010f}, {y - 0.0160f, y - 0.0138f}, WIDE, 0.0006f);
  g.block(dark_metal, {x - 0.002f, x + 0.012f}, {top, top + WALL}, WIDE - 0.006f, 0.0008f);
  for (const float side : {-1.0f, 1.0f}) {
    g.block(dark_metal, {x, x + 0.010f}, {y - 0.0150f, top - 0.002f}, WALL, 0.0006f,
            side * (WIDE - WALL) / 2);
    g.pin(dark_metal, {x + 0.005f, top - 0.003f, side * (WIDE - WALL) / 2},
          {x + 0.005f, top + 0.001f, side * (WIDE / 2 - 0.004f)}, 0.0022f, 6);
  }
  g.bar(dot, {x + 0.0050f, x + 0.0052f}, y, 0.0008f, 0, 0, 8);
}

}  // namespace zrv::assets
