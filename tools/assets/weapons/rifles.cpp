/*
 * Draws three rifles, each from the receiver outwards: bolt and levers on its sides, then barrel,
 * sights and grip, then the "Magazine" node and last the "Butt" node. Whatever comes after a
 * part() call belongs to that node, so a piece moved across one changes what the game can hide.
 * Pieces are sunk into each other rather than joined, and details show because they stand a little
 * further out than what they lie on. When the thickness of a receiver changes, the z of its bolt
 * and pins and the thickness given to its rivets have to follow.
 */
#include "assets/weapons/drawings.h"

#include <array>
#include <glm/common.hpp>

#include "assets/weapons/sights.h"

namespace zrv::assets {

using enum Stuff;

// Wood and a curved magazine.
void old_rifle(Gunsmith& g) {
  // Its sides are at z = 0.017 and -0.017; the bolt, the lever and the rivets below are placed by
  // these.
  g.plate(dark_metal, {{-0.062f, 0.000f}, {0.205f, 0.000f}, {0.205f, 0.044f}, {-0.062f, 0.044f}}, 0.034f,
          0.0016f);
  // A round cover with ribs over it.
  g.bar(dark_metal, {-0.060f, 0.166f}, 0.0430f, 0.0178f, 0, 0, 24);
  for (int i = 0; i < 6; ++i) {
    const float x = -0.004f + 0.026f * static_cast<float>(i);
    g.bar(dark_metal, {x, x + 0.007f}, 0.0430f, 0.0187f, 0, 0, 24);
  }
  g.seam({-0.060f, 0.200f}, 0.0436f, 0.0352f);
  // The bolt in its slot, and what it is drawn by.
  g.block(shade, {0.018f, 0.150f}, {0.0360f, 0.0425f}, 0.0016f, 0, 0.0168f);
  // Each layer goes 0.6 mm further out on the right side: receiver 0.0170, slot 0.0168 + 0.0008 =
  // 0.0176, bolt 0.0170 + 0.0012 = 0.0182.
  g.block(steel_metal, {0.040f, 0.100f}, {0.0368f, 0.0418f}, 0.0024f, 0.0005f, 0.0170f);
  g.pin(steel_metal, {0.088f, 0.0395f, 0.016f}, {0.092f, 0.0395f, 0.038f}, 0.0040f, 10);
  // The lever of the safety, over a dent for the magazine.
  g.plate(steel_metal, {{-0.042f, 0.016f}, {0.040f, 0.027f}, {0.040f, 0.033f}, {-0.040f, 0.028f}}, 0.0016f,
          0.0005f, 0.0182f);
  // The pivot of the lever starts 2 mm inside the receiver and ends at 0.0196, past the lever's
  // outer face at 0.0190.
  g.pin(steel_metal, {-0.036f, 0.022f, 0.0150f}, {-0.036f, 0.022f, 0.0196f}, 0.0044f, 12);
  g.plate(dark_metal, {{0.116f, 0.006f}, {0.188f, 0.006f}, {0.184f, 0.026f}, {0.120f, 0.026f}}, 0.0358f,
          0.0012f);
  for (const float x : {-0.052f, -0.020f, 0.060f, 0.104f, 0.196f}) g.rivet(x, 0.010f, 0.034f, 0.0026f);
  for (const float x : {0.104f, 0.196f}) g.rivet(x, 0.034f, 0.034f, 0.0026f);
  g.back(-0.062f, {0.002f, 0.044f}, 0.034f);
  g.block(steel_metal, {-0.0655f, -0.058f}, {0.0445f, 0.0535f}, 0.012f, 0.0015f);
  g.plate(wood, {{0.202f, -0.008f}, {0.350f, 0.000f}, {0.358f, 0.010f}, {0.358f, 0.030f}, {0.202f, 0.034f}},
          0.042f, 0.010f);
  // Vents start at 0.244, 0.266, 0.288 and 0.310. Each is one dark block through the wood, 0.2 mm
  // past it on each side.
  for (int i = 0; i < 4; ++i) {
    const float x = 0.244f + 0.022f * static_cast<float>(i);
    g.block(shade, {x, x + 0.010f}, {0.0085f, 0.0125f}, 0.0424f, 0);
  }
  g.bar(wood, {0.214f, 0.345f}, 0.0480f, 0.0165f, 0.0155f, 0, 20);
  for (const float x : {0.206f, 0.343f}) g.bar(steel_metal, {x, x + 0.008f}, 0.0480f, 0.0172f, 0, 0, 20);
  g.bar(steel_metal, {0.350f, 0.362f}, 0.020f, 0.0150f, 0, 0, 16);
  g.bar(dark_metal, {0.200f, 0.585f}, 0.029f, 0.0088f);
  g.bar(dark_metal, {0.340f, 0.440f}, 0.049f, 0.0080f);
  g.bar(steel_metal, {0.356f, 0.560f}, 0.0135f, 0.0024f, 0, 0, 8);
  g.plate(dark_metal, {{0.416f, 0.018f}, {0.450f, 0.018f}, {0.446f, 0.058f}, {0.430f, 0.058f}}, 0.017f,
          0.003f);
  g.rivet(0.434f, 0.040f, 0.017f);
  g.bar(steel_metal, {0.572f, 0.6086f}, 0.029f, 0.0125f, 0.0105f);
  // Slots 24.4 mm across are enough although the bar starts at 25 mm, because it has narrowed to
  // about 24.1 by x = 0.580.
  for (const float x : {0.580f, 0.591f}) g.block(shade, {x, x + 0.006f}, {0.0255f, 0.0325f}, 0.0244f, 0);
  g.bar(shade, {0.6080f, 0.6090f}, 0.029f, 0.0060f);
  // A post between two ears, seen through a ring at the eye.
  g.plate(dark_metal, {{0.524f, 0.018f}, {0.556f, 0.018f}, {0.548f, 0.074f}, {0.534f, 0.074f}}, 0.020f,
          0.002f);
  // The tip at 0.0890 belongs with the 0.0898 given to peep() below; the two heights have to move
  // together, or the sights no longer line up.
  g.block(dark_metal, {0.539f, 0.543f}, {0.072f, 0.0890f}, 0.0022f, 0.0002f);
  for (const float z : {-0.0100f, 0.0100f})
    g.plate(dark_metal, {{0.532f, 0.070f}, {0.550f, 0.070f}, {0.546f, 0.099f}, {0.538f, 0.099f}}, 0.0028f,
            0.0005f, z);
  g.block(dark_metal, {0.165f, 0.215f}, {0.054f, 0.070f}, 0.018f, 0.003f);
  g.ribs(steel_metal, {0.170f, 0.212f}, {0.0690f, 0.0715f}, 0.012f, 7);
  peep(g, -0.044f, 0.0600f, 0.0898f);
  g.plate(wood,
          {{-0.034f, 0.004f},
           {-0.044f, -0.024f},
           {-0.058f, -0.070f},
           {-0.050f, -0.082f},
           {-0.018f, -0.082f},
           {-0.006f, -0.034f},
           {0.006f, 0.004f}},
          0.032f, 0.009f);
  g.checks(wood, {-0.0350f, -0.0120f}, {-0.066f, -0.024f}, 0.0334f, -0.28f, 9);
  g.screw(-0.0360f, -0.0745f, 0.0300f);
  g.trigger(0.010f, 0.002f, 0.070f, 0.032f);
  g.block(steel_metal, {0.090f, 0.096f}, {-0.022f, 0.002f}, 0.014f, 0.001f);
  g.part("Magazine");
  g.plate(dark_metal,
          {{0.122f, 0.006f},
           {0.124f, -0.030f},
           {0.132f, -0.066f},
           {0.146f, -0.100f},
           {0.166f, -0.132f},
           {0.192f, -0.152f},
           {0.250f, -0.128f},
           {0.228f, -0.104f},
           {0.210f, -0.076f},
           {0.198f, -0.046f},
           {0.190f, -0.020f},
           {0.186f, 0.006f}},
          0.026f, 0.003f);
  // Ribs along its curve.
  for (const float at : {0.30f, 0.62f}) {
    // Five lines across the magazine from its rear edge to its front edge, listed from top to
    // bottom. They follow the outline above by hand, so a change to the curve has to be made here
    // as well.
    constexpr std::array<std::array<glm::vec2, 2>, 5> ACROSS{{{{{0.125f, -0.026f}, {0.191f, -0.020f}}},
                                                              {{{0.132f, -0.066f}, {0.200f, -0.052f}}},
                                                              {{{0.146f, -0.100f}, {0.213f, -0.078f}}},
                                                              {{{0.166f, -0.132f}, {0.229f, -0.104f}}},
                                                              {{{0.184f, -0.150f}, {0.242f, -0.120f}}}}};
    std::vector<glm::vec2> rib;
    // Goes down one side of the rib: at 0.30 the first point has x = 0.125 + 0.30 * 0.066 =
    // 0.1448.
    for (const auto& [a, b] : ACROSS) rib.push_back(glm::mix(a, b, at));
    // Goes back up the other side, a tenth of the width further forward, which closes a loop of
    // ten points that does not cross itself. The index is tested before it is decremented, so the
    // unsigned value runs from 4 to 0 in the body and never wraps there.
    for (std::size_t i = ACROSS.size(); i-- > 0;)
      rib.push_back(glm::mix(ACROSS[i][0], ACROSS[i][1], at + 0.1f));
    g.plate(dark_metal, rib, 0.0282f, 0.0010f);
  }
  g.plate(steel_metal, {{0.189f, -0.150f}, {0.193f, -0.158f}, {0.255f, -0.130f}, {0.251f, -0.122f}}, 0.028f,
          0.0015f);
  g.part("Butt");
  // Starts 2 mm inside the receiver, so no gap shows at the joint.
  g.plate(wood,
          {{-0.060f, 0.006f}, {-0.110f, -0.012f}, {-0.262f, -0.070f}, {-0.262f, 0.032f}, {-0.060f, 0.046f}},
          0.038f, 0.011f);
  g.block(dark_metal, {-0.271f, -0.260f}, {-0.072f, 0.034f}, 0.036f, 0.003f);
  g.screw(-0.080f, 0.024f, 0.0372f);
  g.block(steel_metal, {-0.216f, -0.206f}, {-0.062f, -0.050f}, 0.018f, 0.001f);
}

// Black, with a carrying rail, a ribbed tube and a straight magazine.
void carbine(Gunsmith& g) {
  // This is the lower half; the upper one starts where it ends, at 0.026, and is 2 mm thicker. The
  // seam marks their joint.
  g.plate(dark_metal,
          {{-0.070f, 0.004f}, {0.150f, 0.004f}, {0.172f, 0.012f}, {0.172f, 0.026f}, {-0.070f, 0.026f}},
          0.033f, 0.002f);
  g.block(dark_metal, {-0.070f, 0.186f}, {0.026f, 0.051f}, 0.035f, 0.006f);
  g.seam({-0.068f, 0.184f}, 0.0262f, 0.0338f);
  g.block(dark_metal, {-0.060f, 0.430f}, {0.050f, 0.0575f}, 0.020f, 0.001f);
  // The teeth overlap the top of the rail and are 0.5 mm wider on each side, so they look like one
  // piece with it.
  g.ribs(dark_metal, {-0.056f, 0.428f}, {0.056f, 0.0620f}, 0.021f, 30);
  // The window of the bolt with its lid, the nose behind it, and the handle across the back.
  g.block(shade, {0.026f, 0.090f}, {0.0300f, 0.0440f}, 0.0016f, 0, 0.0172f);
  // Slot and bolt share a z, so the thicker one is seen: the slot ends at 0.0180, the bolt at
  // 0.0183, and the lid below at 0.0200.
  g.block(steel_metal, {0.034f, 0.086f}, {0.0320f, 0.0420f}, 0.0022f, 0.0004f, 0.0172f);
  g.block(dark_metal, {0.026f, 0.090f}, {0.0260f, 0.0300f}, 0.0050f, 0.0010f, 0.0175f);
  g.bar(steel_metal, {-0.008f, 0.022f}, 0.0360f, 0.0052f, 0, 0.0185f, 10);
  g.block(dark_metal, {-0.0790f, -0.060f}, {0.0430f, 0.0500f}, 0.030f, 0.002f);
  g.block(steel_metal, {-0.0800f, -0.068f}, {0.0440f, 0.0490f}, 0.010f, 0.001f);
  g.rivet(-0.052f, 0.0150f, 0.033f, 0.0032f);
  g.rivet(0.140f, 0.0180f, 0.033f, 0.0032f);
  for (const float x : {0.010f, 0.058f}) g.rivet(x, 0.0120f, 0.033f, 0.0017f);
  g.block(steel_metal, {-0.030f, -0.012f}, {0.0145f, 0.0185f}, 0.0356f, 0.0008f);
  // The negative z puts this piece on the left only, where it stands 3 mm out of the lower half:
  // 0.0155 + 0.0040 against 0.0165.
  g.bar(steel_metal, {-0.0345f, -0.0265f}, 0.0165f, 0.0040f, 0, -0.0155f, 10);
  g.block(steel_metal, {0.086f, 0.096f}, {0.0130f, 0.0210f}, 0.0350f, 0.001f);
  g.back(-0.070f, {0.004f, 0.044f}, 0.034f);
  // Eight sides give flat faces; the metal rings at its ends have twenty and look round.
  g.bar(polymer, {0.186f, 0.420f}, 0.026f, 0.0250f, 0.0240f, 0, 8);
  g.bar(steel_metal, {0.180f, 0.190f}, 0.026f, 0.0262f, 0, 0, 20);
  g.bar(dark_metal, {0.416f, 0.424f}, 0.026f, 0.0248f, 0, 0, 20);
  // Six openings every 35 mm, the last from 0.379 to 0.401, inside the tube that ends at 0.420.
  // The rubber lips above and below are 1.5 mm longer at both ends and stand out further than the
  // dark.
  for (int i = 0; i < 6; ++i) {
    const float x = 0.204f + 0.035f * static_cast<float>(i);
    g.block(shade, {x, x + 0.022f}, {0.0215f, 0.0305f}, 0.0486f, 0);
    g.block(rubber, {x - 0.0015f, x + 0.0235f}, {0.0305f, 0.0325f}, 0.0494f, 0.0008f);
    g.block(rubber, {x - 0.0015f, x + 0.0235f}, {0.0195f, 0.0215f}, 0.0494f, 0.0008f);
  }
  g.bar(dark_metal, {0.415f, 0.572f}, 0.026f, 0.0085f);
  g.bar(steel_metal, {0.562f, 0.6066f}, 0.026f, 0.0115f);
  for (const float x : {0.572f, 0.584f}) g.block(shade, {x, x + 0.008f}, {0.0225f, 0.0295f}, 0.0234f, 0);
  g.bar(shade, {0.6060f, 0.6070f}, 0.026f, 0.0062f);
  g.plate(dark_metal, {{0.428f, 0.016f}, {0.466f, 0.016f}, {0.460f, 0.060f}, {0.436f, 0.060f}}, 0.014f,
          0.002f);
  g.rivet(0.447f, 0.0260f, 0.014f);
  reflex(g, 0.000f, 0.0600f, 0.0798f);
  g.plate(dark_metal, {{0.102f, 0.016f}, {0.098f, -0.030f}, {0.172f, -0.030f}, {0.172f, 0.016f}}, 0.033f,
          0.003f);
  g.ribs(dark_metal, {0.106f, 0.168f}, {-0.027f, -0.008f}, 0.0338f, 5);
  g.plate(polymer,
          {{-0.034f, 0.004f},
           {-0.046f, -0.030f},
           {-0.058f, -0.078f},
           {-0.046f, -0.088f},
           {-0.014f, -0.084f},
           {-0.010f, -0.040f},
           {0.004f, 0.004f}},
          0.031f, 0.008f);
  g.checks(rubber, {-0.0375f, -0.0130f}, {-0.072f, -0.022f}, 0.0322f, -0.24f, 11);
  g.trigger(0.006f, 0.003f, 0.066f, 0.030f);
  g.part("Magazine");
  // The top at -0.006 is 24 mm up inside the well, whose mouth is at -0.030, so no gap shows at
  // the joint.
  g.plate(polymer,
          {{0.112f, -0.006f},
           {0.115f, -0.070f},
           {0.125f, -0.135f},
           {0.179f, -0.143f},
           {0.169f, -0.080f},
           {0.166f, -0.006f}},
          0.024f, 0.003f);
  // The slant is positive here, as the magazine leans forward: 0.086 m down at 0.10 goes 0.0086 m
  // ahead. On the grip it is negative.
  g.checks(rubber, {0.120f, 0.162f}, {-0.130f, -0.044f}, 0.0256f, 0.10f, 8);
  g.plate(rubber, {{0.121f, -0.133f}, {0.123f, -0.145f}, {0.184f, -0.154f}, {0.182f, -0.141f}}, 0.027f,
          0.002f);
  g.part("Butt");
  // This tube goes with the butt when that is hidden, and its front end is 2 mm inside the
  // receiver.
  g.bar(dark_metal, {-0.150f, -0.068f}, 0.026f, 0.0145f, 0, 0, 18);
  g.plate(polymer,
          {{-0.110f, 0.006f}, {-0.150f, -0.022f}, {-0.226f, -0.058f}, {-0.226f, 0.046f}, {-0.110f, 0.046f}},
          0.034f, 0.005f);
  g.plate(rubber, {{-0.160f, -0.012f}, {-0.210f, -0.036f}, {-0.210f, 0.004f}, {-0.160f, 0.004f}}, 0.0354f,
          0.001f);
  g.block(rubber, {-0.233f, -0.224f}, {-0.062f, 0.048f}, 0.034f, 0.003f);
}

// Sand-coloured and square, with a big sight and a fat brake.
void battle_rifle(Gunsmith& g) {
  g.plate(tan, {{-0.080f, 0.012f}, {0.360f, 0.012f}, {0.380f, 0.022f}, {0.380f, 0.060f}, {-0.080f, 0.060f}},
          0.042f, 0.0055f);
  g.seam({-0.076f, 0.374f}, 0.0220f, 0.0412f);
  g.block(dark_metal, {-0.076f, 0.378f}, {0.058f, 0.0625f}, 0.021f, 0.001f);
  g.ribs(dark_metal, {-0.074f, 0.376f}, {0.061f, 0.0670f}, 0.022f, 32);
  g.block(shade, {0.016f, 0.100f}, {0.0280f, 0.0470f}, 0.0016f, 0, 0.0208f);
  g.block(steel_metal, {0.024f, 0.094f}, {0.0300f, 0.0450f}, 0.0026f, 0.0005f, 0.0208f);
  g.block(shade, {0.016f, 0.150f}, {0.0480f, 0.0530f}, 0.0424f, 0);
  // One handle on each side: y = 0.0505 is the middle of the slot, and the knob starts 4 mm before
  // the shaft ends.
  for (const float side : {-1.0f, 1.0f}) {
    g.pin(steel_metal, {0.060f, 0.0505f, side * 0.020f}, {0.060f, 0.0505f, side * 0.036f}, 0.0036f, 10);
    g.pin(dark_metal, {0.060f, 0.0505f, side * 0.032f}, {0.060f, 0.0505f, side * 0.042f}, 0.0056f, 10);
  }
  // Rails along the front with their screws.
  for (const float y : {0.0280f, 0.0400f})
    g.ribs(dark_metal, {0.200f, 0.350f}, {y, y + 0.0065f}, 0.0452f, 13);
  // Backing for the rails. Half widths rise from 21.0 mm for the receiver to 21.7 here and 22.6
  // for the teeth, so no two layers share a surface.
  g.block(dark_metal, {0.196f, 0.354f}, {0.0270f, 0.0475f}, 0.0434f, 0.0006f);
  for (const float x : {-0.066f, 0.170f, 0.366f}) g.screw(x, 0.0400f, 0.042f, 0.0034f);
  // Less than the receiver's 0.042, because y = 0.0165 lies in the bevel, which takes 5.5 mm off
  // the edge at 0.012.
  for (const float x : {-0.060f, 0.110f, 0.186f}) g.rivet(x, 0.0165f, 0.0404f, 0.0026f);
  g.back(-0.080f, {0.014f, 0.058f}, 0.042f);
  g.plate(polymer, {{-0.060f, -0.012f}, {0.186f, -0.012f}, {0.200f, 0.012f}, {-0.074f, 0.012f}}, 0.036f,
          0.004f);
  g.plate(polymer, {{0.108f, 0.006f}, {0.104f, -0.030f}, {0.204f, -0.034f}, {0.204f, 0.008f}}, 0.0375f,
          0.004f);
  g.block(steel_metal, {-0.026f, -0.006f}, {0.0000f, 0.0045f}, 0.0384f, 0.0008f);
  g.bar(steel_metal, {0.094f, 0.102f}, -0.002f, 0.0042f, 0, 0.0160f, 10);
  g.bar(dark_metal, {0.375f, 0.600f}, 0.028f, 0.0105f);
  g.bar(steel_metal, {0.372f, 0.384f}, 0.028f, 0.0170f, 0, 0, 18);
  g.bar(dark_metal, {0.590f, 0.6536f}, 0.028f, 0.0165f, 0, 0, 18);
  for (const float x : {0.598f, 0.615f, 0.632f})
    g.block(shade, {x, x + 0.009f}, {0.0210f, 0.0350f}, 0.0336f, 0);
  g.bar(shade, {0.6530f, 0.6540f}, 0.028f, 0.0085f);
  g.block(dark_metal, {0.400f, 0.436f}, {0.018f, 0.060f}, 0.020f, 0.003f);
  g.rivet(0.418f, 0.0520f, 0.020f);
  g.block(dark_metal, {-0.032f, 0.024f}, {0.0660f, 0.0715f}, 0.026f, 0.002f);
  reflex(g, 0.004f, 0.0700f, 0.0878f);
  g.plate(polymer, {{0.238f, 0.012f}, {0.232f, -0.080f}, {0.264f, -0.080f}, {0.270f, 0.012f}}, 0.027f,
          0.009f);
  for (int i = 0; i < 5; ++i) {
    // Bands 6 mm high, 13 mm apart, from -0.066 up to -0.008, which keeps them within the fore
    // grip's -0.080 to 0.012.
    const float y = -0.066f + 0.013f * static_cast<float>(i);
    g.block(rubber, {0.234f, 0.264f}, {y, y + 0.006f}, 0.0284f, 0.002f);
  }
  g.plate(polymer,
          {{-0.036f, -0.006f},
           {-0.048f, -0.040f},
           {-0.060f, -0.084f},
           {-0.048f, -0.096f},
           {-0.014f, -0.092f},
           {-0.010f, -0.048f},
           {0.004f, -0.006f}},
          0.033f, 0.008f);
  g.checks(rubber, {-0.0395f, -0.0130f}, {-0.080f, -0.030f}, 0.0342f, -0.24f, 11);
  g.trigger(0.006f, -0.010f, 0.070f, 0.030f);
  g.part("Magazine");
  g.plate(tan, {{0.118f, 0.000f}, {0.132f, -0.142f}, {0.197f, -0.158f}, {0.192f, 0.000f}}, 0.028f, 0.004f);
  g.checks(tan, {0.132f, 0.182f}, {-0.136f, -0.048f}, 0.0296f, 0.09f, 6);
  g.plate(polymer, {{0.128f, -0.140f}, {0.130f, -0.150f}, {0.201f, -0.167f}, {0.201f, -0.156f}}, 0.031f,
          0.002f);
  g.part("Butt");
  // Meets the receiver at -0.080 without an overlap, so moving either end alone opens a gap.
  g.plate(tan,
          {{-0.080f, 0.004f},
           {-0.130f, -0.012f},
           {-0.170f, -0.070f},
           {-0.286f, -0.078f},
           {-0.286f, 0.050f},
           {-0.240f, 0.066f},
           {-0.150f, 0.066f},
           {-0.140f, 0.056f},
           {-0.080f, 0.056f}},
          0.038f, 0.006f);
  g.plate(polymer, {{-0.186f, -0.056f}, {-0.270f, -0.062f}, {-0.270f, -0.010f}, {-0.186f, -0.006f}}, 0.0394f,
          0.001f);
  g.screw(-0.104f, 0.030f, 0.038f);
  g.block(rubber, {-0.296f, -0.284f}, {-0.080f, 0.052f}, 0.038f, 0.003f);
}

}  // namespace zrv::assets
