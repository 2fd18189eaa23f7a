/*
 * Draws three hand guns in metres by handing a Gunsmith one solid after another: the big shapes
 * first, then smaller ones laid into or over them. Nothing is cut away: gaps and bores are `shade`
 * solids that break through the metal by a fraction of a millimetre, and bright pieces set in them
 * come out a little further still. A call to part() sends what follows to another node, so the
 * order of calls decides what the game can move. Each function ends inside such a node, so the
 * next gun needs a fresh Gunsmith or an empty part name.
 */
#include "assets/weapons/drawings.h"

#include <tuple>

#include "assets/weapons/sights.h"

namespace zrv::assets {

using enum Stuff;

// A square slide over a polymer frame.
void service_pistol(Gunsmith& g) {
  g.block(dark_metal, {-0.052f, 0.143f}, {0.028f, 0.063f}, 0.027f, 0.0040f);
  for (const auto& [from, to, count] : {std::tuple(-0.047f, -0.018f, 6), std::tuple(0.100f, 0.124f, 5)})
    g.ribs(steel_metal, {from, to}, {0.032f, 0.057f}, 0.0280f, count);
  // Where shells leave, over the barrel.
  g.block(shade, {0.017f, 0.056f}, {0.046f, 0.0632f}, 0.0245f, 0);
  // Leaves a dark rim around a bright piece: the slide's top is at 0.063, the dark block ends at
  // 0.0632 and this one at 0.0638. It is 3 mm shorter at either end, so the dark shows there.
  g.block(steel_metal, {0.020f, 0.053f}, {0.048f, 0.0638f}, 0.0215f, 0.0015f);
  g.bar(steel_metal, {0.120f, 0.147f}, 0.042f, 0.0075f);
  // The bore is a disc that ends 0.4 mm ahead of the barrel's face at 0.147. On the same plane the
  // two faces would flicker.
  g.bar(shade, {0.1462f, 0.1474f}, 0.042f, 0.0050f);
  g.bar(steel_metal, {0.130f, 0.1450f}, 0.0305f, 0.0038f);
  // The end of the slide, with the striker behind its plate.
  g.block(steel_metal, {-0.0532f, -0.050f}, {0.033f, 0.057f}, 0.0165f, 0.0008f);
  g.bar(shade, {-0.0537f, -0.052f}, 0.046f, 0.0032f);
  g.seam({-0.050f, 0.138f}, 0.0280f, 0.0264f);
  g.block(dark_metal, {-0.048f, -0.038f}, {0.062f, 0.0655f}, 0.019f, 0.0008f);
  // The front post below ends at 0.0728, just under the 0.0730 at the top of this notch, so the
  // two line up for the eye. Move one height and the other has to follow.
  notch(g, -0.047f, {0.065f, 0.0730f}, 0.017f, 0.0046f);
  g.block(dark_metal, {0.126f, 0.136f}, {0.062f, 0.0728f}, 0.0034f, 0.0006f);
  g.bar(accent, {0.1255f, 0.127f}, 0.0702f, 0.0012f, 0, 0, 8);
  // Frame and grip are one outline. Its top stays 1 mm under the slide, and it is 1 mm thinner on
  // either side, so the slide stands out.
  g.plate(polymer,
          {{-0.036f, 0.012f},
           {-0.052f, -0.052f},
           {-0.050f, -0.057f},
           {-0.010f, -0.057f},
           {0.010f, -0.004f},
           {0.052f, 0.004f},
           {0.060f, 0.008f},
           {0.136f, 0.009f},
           {0.136f, 0.027f},
           {-0.046f, 0.027f},
           {-0.052f, 0.019f}},
          0.025f, 0.004f);
  g.ribs(rubber, {0.086f, 0.132f}, {0.0075f, 0.0150f}, 0.0215f, 4);
  // The slant follows the back of the grip: 0.041 m down at -0.24 goes about 0.010 m back.
  g.checks(rubber, {-0.0385f, -0.0065f}, {-0.047f, -0.006f}, 0.0268f, -0.24f, 11);
  g.block(dark_metal, {0.000f, 0.026f}, {0.0195f, 0.0235f}, 0.0272f, 0.0008f);
  g.rivet(0.036f, 0.019f, 0.025f);
  g.rivet(-0.030f, 0.018f, 0.025f, 0.0016f);
  g.pin(steel_metal, {0.004f, 0.001f, -0.0145f}, {0.004f, 0.001f, 0.0145f}, 0.0032f, 10);
  g.trigger(0.010f, 0.004f, 0.046f, 0.027f);
  g.part("Magazine");
  // Thinner than the frame's 0.025, so the body is hidden in the grip until the game moves it;
  // only the foot below it is seen.
  g.plate(dark_metal, {{-0.030f, 0.010f}, {-0.046f, -0.056f}, {-0.014f, -0.056f}, {0.002f, 0.010f}}, 0.018f);
  g.plate(dark_metal, {{-0.0510f, -0.057f}, {-0.0520f, -0.064f}, {-0.008f, -0.064f}, {-0.010f, -0.057f}},
          0.025f, 0.0018f);
}

// Long, heavy and bright, with a fat barrel and a hammer.
void hand_cannon(Gunsmith& g) {
  g.plate(steel_metal,
          {{-0.060f, 0.020f},
           {0.199f, 0.014f},
           {0.199f, 0.050f},
           {0.176f, 0.070f},
           {0.020f, 0.070f},
           {0.010f, 0.064f},
           {-0.060f, 0.064f}},
          0.033f, 0.006f);
  g.ribs(dark_metal, {-0.056f, -0.022f}, {0.027f, 0.057f}, 0.0340f, 6);
  g.block(shade, {0.024f, 0.076f}, {0.052f, 0.0704f}, 0.0240f, 0);
  g.block(steel_metal, {0.027f, 0.073f}, {0.052f, 0.0712f}, 0.0205f, 0.0015f);
  // Three steps keep the faces apart at the muzzle: the slide ends at 0.199, this bar at 0.1996
  // and its bore at 0.2002.
  g.bar(dark_metal, {0.180f, 0.1996f}, 0.038f, 0.0115f);
  g.bar(shade, {0.1990f, 0.2002f}, 0.038f, 0.0078f);
  g.ribs(dark_metal, {0.084f, 0.184f}, {0.069f, 0.0740f}, 0.012f, 14);
  // A block that runs right through makes a slot on both sides at once: its 0.0334 passes the
  // slide's 0.033 by 0.2 mm on each side.
  for (const float x : {0.100f, 0.122f, 0.144f})
    g.block(shade, {x, x + 0.013f}, {0.046f, 0.056f}, 0.0334f, 0);
  g.seam({-0.056f, 0.180f}, 0.0195f, 0.0300f);
  notch(g, -0.052f, {0.064f, 0.0790f}, 0.020f, 0.0050f);
  g.block(dark_metal, {-0.054f, -0.040f}, {0.063f, 0.068f}, 0.022f, 0.0010f);
  g.block(dark_metal, {0.176f, 0.190f}, {0.068f, 0.0786f}, 0.0040f, 0.0008f);
  g.bar(accent, {0.1754f, 0.177f}, 0.0756f, 0.0013f, 0, 0, 8);
  g.plate(dark_metal, {{-0.071f, 0.040f}, {-0.058f, 0.026f}, {-0.054f, 0.046f}, {-0.068f, 0.058f}}, 0.010f,
          0.0015f);
  g.plate(steel_metal,
          {{-0.044f, 0.000f},
           {0.060f, -0.004f},
           {0.070f, 0.004f},
           {0.180f, 0.004f},
           {0.180f, 0.018f},
           {-0.056f, 0.020f}},
          0.027f, 0.003f);
  g.block(dark_metal, {-0.040f, -0.018f}, {0.011f, 0.017f}, 0.0310f, 0.001f);
  g.screw(0.034f, 0.010f, 0.027f);
  g.rivet(0.120f, 0.011f, 0.027f);
  g.plate(wood,
          {{-0.040f, 0.010f},
           {-0.052f, -0.018f},
           {-0.060f, -0.048f},
           {-0.066f, -0.074f},
           {-0.058f, -0.080f},
           {-0.014f, -0.080f},
           {-0.010f, -0.050f},
           {0.000f, -0.018f},
           {0.010f, 0.004f}},
          0.035f, 0.009f);
  g.checks(wood, {-0.0430f, -0.0120f}, {-0.064f, -0.022f}, 0.0362f, -0.24f, 10);
  g.screw(-0.030f, -0.010f, 0.0345f, 0.0042f);
  g.trigger(0.010f, -0.002f, 0.054f, 0.032f);
  g.part("Magazine");
  g.plate(steel_metal, {{-0.030f, 0.000f}, {-0.053f, -0.079f}, {-0.018f, -0.079f}, {0.002f, 0.000f}}, 0.022f);
  g.block(dark_metal, {-0.068f, -0.012f}, {-0.086f, -0.080f}, 0.030f, 0.002f);
}

// A box with a stub of a barrel and its magazine far ahead of the grip.
void machine_pistol(Gunsmith& g) {
  g.block(dark_metal, {-0.068f, 0.190f}, {0.004f, 0.034f}, 0.034f, 0.0030f);
  g.block(dark_metal, {-0.066f, 0.188f}, {0.034f, 0.062f}, 0.036f, 0.0060f);
  g.seam({-0.064f, 0.186f}, 0.0340f, 0.0350f);
  // A jacket with holes around the barrel.
  for (int i = 0; i < 5; ++i) {
    const float x = 0.098f + 0.018f * static_cast<float>(i);
    g.block(shade, {x, x + 0.011f}, {0.043f, 0.053f}, 0.0364f, 0);
    // The lower box is 2 mm thinner than the upper one, so its row of holes needs a thickness of
    // its own.
    g.block(shade, {x, x + 0.011f}, {0.014f, 0.024f}, 0.0344f, 0);
  }
  g.bar(dark_metal, {0.185f, 0.232f}, 0.028f, 0.0135f, 0, 0, 18);
  for (const float x : {0.196f, 0.206f, 0.216f})
    g.bar(steel_metal, {x, x + 0.004f}, 0.028f, 0.0143f, 0, 0, 18);
  g.bar(steel_metal, {0.230f, 0.2586f}, 0.028f, 0.0088f);
  g.bar(shade, {0.2582f, 0.2590f}, 0.028f, 0.0056f);
  g.block(dark_metal, {-0.066f, 0.176f}, {0.060f, 0.0655f}, 0.014f, 0.001f);
  g.block(shade, {0.070f, 0.150f}, {0.0650f, 0.0658f}, 0.006f, 0);
  g.block(steel_metal, {0.104f, 0.116f}, {0.062f, 0.0745f}, 0.008f, 0.0012f);
  g.plate(dark_metal, {{0.162f, 0.064f}, {0.178f, 0.064f}, {0.174f, 0.0788f}, {0.170f, 0.0788f}}, 0.0034f,
          0.0006f);
  notch(g, -0.060f, {0.064f, 0.0790f}, 0.018f, 0.0056f);
  g.block(dark_metal, {-0.064f, -0.048f}, {0.064f, 0.069f}, 0.020f, 0.001f);
  g.block(shade, {0.021f, 0.073f}, {0.037f, 0.053f}, 0.0363f, 0);
  g.block(steel_metal, {0.024f, 0.070f}, {0.039f, 0.051f}, 0.0368f, 0.0008f);
  // The handle is on the left only, where z is negative. It starts inside the box, whose side is
  // at -0.018, and its knob overlaps the shaft by 2 mm so that no gap shows.
  g.pin(steel_metal, {0.110f, 0.046f, -0.016f}, {0.110f, 0.046f, -0.030f}, 0.0038f, 10);
  g.pin(dark_metal, {0.110f, 0.046f, -0.028f}, {0.110f, 0.046f, -0.036f}, 0.0055f, 10);
  for (const float x : {-0.058f, 0.000f, 0.086f}) g.rivet(x, 0.012f, 0.034f);
  g.block(steel_metal, {-0.020f, -0.002f}, {0.0165f, 0.0205f}, 0.0362f, 0.0008f);
  // The butt is a node that can be hidden, so the end behind it needs a face.
  g.back(-0.068f, {0.006f, 0.060f}, 0.036f);
  g.plate(polymer,
          {{-0.030f, 0.008f}, {-0.044f, -0.062f}, {-0.040f, -0.070f}, {-0.008f, -0.070f}, {0.006f, 0.008f}},
          0.029f, 0.006f);
  g.checks(rubber, {-0.0265f, -0.0020f}, {-0.058f, -0.010f}, 0.0304f, -0.18f, 10);
  g.plate(polymer, {{0.088f, 0.008f}, {0.092f, -0.040f}, {0.142f, -0.040f}, {0.146f, 0.008f}}, 0.032f,
          0.004f);
  g.ribs(rubber, {0.096f, 0.138f}, {-0.036f, -0.004f}, 0.0332f, 5);
  g.trigger(0.006f, 0.006f, 0.050f, 0.030f);
  g.part("Magazine");
  g.block(dark_metal, {0.101f, 0.133f}, {-0.117f, 0.000f}, 0.022f, 0.0025f);
  for (const float y : {-0.060f, -0.078f, -0.096f})
    g.block(shade, {0.115f, 0.119f}, {y - 0.004f, y + 0.004f}, 0.0224f, 0);
  g.block(dark_metal, {0.098f, 0.136f}, {-0.121f, -0.114f}, 0.026f, 0.0018f);
  g.part("Butt");
  g.plate(dark_metal, {{-0.081f, 0.010f}, {-0.070f, 0.010f}, {-0.070f, 0.058f}, {-0.081f, 0.050f}}, 0.030f,
          0.002f);
}

}  // namespace zrv::assets
