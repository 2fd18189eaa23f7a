/*
 * Draws three shotguns from solids sunk into one another. The first stays a single node and has
 * its barrels and hammers drawn in mirrored pairs; the other two end with a "Butt" node, so what
 * is drawn before that call stays when the butt is hidden. Tubes, fore-ends and spare shells
 * belong to the gun itself and cannot be moved alone. Round shapes that enclose each other share
 * an axis height, such as 0.012 for the pump gun's tube, fore-end and rings, and have to be
 * shifted together.
 */
#include "assets/weapons/drawings.h"

#include "assets/weapons/sights.h"

namespace zrv::assets {

using enum Stuff;

// Two barrels side by side and a grip like a pirate's.
void sawn_off(Gunsmith& g) {
  for (const float z : {-0.0145f, 0.0145f}) {
    // The axes are 29 mm apart. At the back the radii add up to 29.6 mm, so the barrels touch; at
    // the front they add up to 27.6, which leaves a slit of 1.4 mm.
    g.bar(dark_metal, {0.030f, 0.420f}, 0.030f, 0.0148f, 0.0138f, z, 20);
    g.bar(steel_metal, {0.0720f, 0.0860f}, 0.030f, 0.0153f, 0, z, 20);
    g.bar(shade, {0.4195f, 0.4204f}, 0.030f, 0.0110f, 0, z);
    // Hammers to cock by the thumb, and the pins that they strike.
    g.plate(steel_metal,
            {{-0.040f, 0.044f}, {-0.026f, 0.044f}, {-0.032f, 0.058f}, {-0.044f, 0.066f}, {-0.050f, 0.064f}},
            0.007f, 0.0012f, 0.85f * z);
    // The factor 0.85 brings hammers and pins in to z = 0.0123, a little closer together than the
    // barrels.
    g.bar(dark_metal, {-0.030f, -0.012f}, 0.0485f, 0.0034f, 0, 0.85f * z, 10);
  }
  g.block(dark_metal, {0.050f, 0.416f}, {0.038f, 0.0465f}, 0.008f, 0.001f);
  g.ribs(steel_metal, {0.060f, 0.400f}, {0.0460f, 0.0472f}, 0.0054f, 34);
  g.bar(brass_metal, {0.404f, 0.410f}, 0.0500f, 0.0032f);
  g.plate(steel_metal,
          {{-0.050f, 0.010f},
           {-0.030f, 0.002f},
           {0.060f, -0.004f},
           {0.074f, 0.010f},
           {0.074f, 0.040f},
           {0.020f, 0.050f},
           {-0.030f, 0.046f}},
          0.046f, 0.007f);
  // Leaves cut into the sides, and the lever that opens it.
  g.plate(dark_metal,
          {{-0.026f, 0.014f}, {0.040f, 0.006f}, {0.060f, 0.018f}, {0.044f, 0.034f}, {-0.020f, 0.034f}},
          0.0466f, 0.0004f);
  // Steel, dark leaf and brass leaf are 0.046, 0.0466 and 0.0472 thick, so each lies 0.3 mm over
  // the last.
  g.plate(brass_metal, {{-0.014f, 0.020f}, {0.010f, 0.012f}, {0.046f, 0.020f}, {0.012f, 0.027f}}, 0.0472f,
          0.0004f);
  g.screw(-0.034f, 0.0300f, 0.045f);
  g.screw(0.0630f, 0.0120f, 0.045f, 0.0046f);
  g.plate(steel_metal, {{-0.060f, 0.0465f}, {0.014f, 0.0495f}, {0.014f, 0.0535f}, {-0.060f, 0.0505f}}, 0.008f,
          0.0015f);
  g.plate(wood, {{0.078f, -0.006f}, {0.230f, 0.004f}, {0.246f, 0.014f}, {0.246f, 0.026f}, {0.078f, 0.026f}},
          0.050f, 0.012f);
  g.ribs(wood, {0.100f, 0.220f}, {0.0080f, 0.0180f}, 0.0512f, 16);
  g.block(steel_metal, {0.244f, 0.252f}, {0.0080f, 0.0260f}, 0.036f, 0.003f);
  g.plate(wood,
          {{-0.040f, 0.010f},
           {-0.080f, -0.030f},
           {-0.104f, -0.064f},
           {-0.130f, -0.090f},
           {-0.156f, -0.104f},
           {-0.176f, -0.104f},
           {-0.182f, -0.090f},
           {-0.176f, -0.070f},
           {-0.146f, -0.034f},
           {-0.100f, 0.020f},
           {-0.070f, 0.038f},
           {-0.046f, 0.044f}},
          0.037f, 0.012f);
  // Cord around the grip.
  for (int i = 0; i < 7; ++i) {
    // Each turn is 7.5 mm lower than the one before. Its lower end moves back by 7.5 mm but its
    // upper end by 6.2, so the turns get shorter: the first spans 36.5 mm in x, the last 28.7.
    const float t = static_cast<float>(i);
    g.plate(rubber,
            {{-0.0925f - 0.0075f * t, -0.0470f - 0.0075f * t},
             {-0.0965f - 0.0075f * t, -0.0510f - 0.0075f * t},
             {-0.1330f - 0.0062f * t, -0.0140f - 0.0075f * t},
             {-0.1290f - 0.0062f * t, -0.0095f - 0.0075f * t}},
            0.0382f, 0.0015f);
  }
  g.trigger(-0.010f, 0.004f, 0.062f, 0.030f);
}

// A long barrel over a tube, with a sliding fore-end.
void pump_gun(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.070f, 0.000f},
           {0.160f, 0.000f},
           {0.172f, 0.014f},
           {0.172f, 0.050f},
           {0.140f, 0.058f},
           {-0.044f, 0.058f},
           {-0.070f, 0.042f}},
          0.038f, 0.006f);
  g.block(shade, {0.036f, 0.116f}, {0.0280f, 0.0480f}, 0.0016f, 0, 0.0188f);
  // A round bolt, mostly inside the receiver: 0.0118 + 0.0088 = 0.0206 comes 1 mm out of the dark
  // window at 0.0196, so a curved strip shows.
  g.bar(steel_metal, {0.040f, 0.112f}, 0.0380f, 0.0088f, 0, 0.0118f);
  g.seam({-0.064f, 0.166f}, 0.0120f, 0.0380f);
  for (const float x : {-0.050f, 0.020f, 0.128f}) g.rivet(x, 0.0190f, 0.038f, 0.0030f);
  g.plate(dark_metal, {{0.024f, 0.000f}, {0.118f, 0.000f}, {0.108f, -0.0035f}, {0.034f, -0.0035f}}, 0.026f,
          0.001f);
  g.block(dark_metal, {-0.036f, 0.130f}, {0.0560f, 0.0605f}, 0.014f, 0.001f);
  g.ribs(dark_metal, {-0.034f, 0.128f}, {0.0595f, 0.0630f}, 0.0145f, 14);
  g.back(-0.070f, {0.002f, 0.042f}, 0.036f);
  g.bar(steel_metal, {-0.056f, -0.044f}, 0.0480f, 0.0050f, 0, 0, 10);
  g.bar(dark_metal, {0.165f, 0.680f}, 0.040f, 0.0125f, 0.0120f, 0, 20);
  g.bar(shade, {0.6795f, 0.6804f}, 0.040f, 0.0092f);
  // A shield over the barrel keeps hands from burning.
  g.bar(dark_metal, {0.178f, 0.400f}, 0.0415f, 0.0158f, 0, 0, 20);
  // Windows of 18 mm with 11 mm of metal between them; the last ends at 0.382, before the shield
  // does at 0.400.
  for (int i = 0; i < 7; ++i) {
    const float x = 0.190f + 0.029f * static_cast<float>(i);
    // The shield falls away from its top: 6 mm to the side its surface is at about 0.0415 + 0.0146
    // = 0.0561, so a block up to 0.0565 just breaks through.
    for (const float z : {-0.0060f, 0.0060f})
      g.block(shade, {x, x + 0.018f}, {0.0530f, 0.0565f}, 0.0038f, 0, z);
    g.block(shade, {x, x + 0.018f}, {0.0395f, 0.0445f}, 0.0322f, 0);
  }
  g.bar(dark_metal, {0.165f, 0.600f}, 0.012f, 0.0118f, 0, 0, 18);
  g.bar(steel_metal, {0.596f, 0.622f}, 0.012f, 0.0140f, 0.0120f, 0, 18);
  // Wider than the cap at this point, so it shows as a dark groove around it.
  g.bar(shade, {0.603f, 0.606f}, 0.012f, 0.0143f, 0, 0, 18);
  g.block(dark_metal, {0.556f, 0.588f}, {0.006f, 0.046f}, 0.014f, 0.002f);
  g.screw(0.572f, 0.0260f, 0.014f, 0.0034f);
  g.plate(dark_metal, {{0.640f, 0.048f}, {0.668f, 0.048f}, {0.662f, 0.0788f}, {0.656f, 0.0788f}}, 0.0034f,
          0.0006f);
  g.bar(brass_metal, {0.6530f, 0.6575f}, 0.0768f, 0.0018f, 0, 0, 8);
  // Goes with the front post, whose top is at 0.0788; the sights line up only while 0.0800 stays
  // just above it.
  peep(g, -0.034f, 0.0620f, 0.0800f);
  g.bar(wood, {0.270f, 0.450f}, 0.012f, 0.0245f, 0.0235f, 0, 18);
  // Nine rings every 17.5 mm, about 2 mm proud of the wood below and tapered like it.
  for (int i = 0; i < 9; ++i) {
    const float x = 0.282f + 0.0175f * static_cast<float>(i);
    g.bar(wood, {x, x + 0.010f}, 0.012f, 0.0268f, 0.0262f, 0, 18);
  }
  for (const float x : {0.264f, 0.449f}) g.bar(steel_metal, {x, x + 0.006f}, 0.012f, 0.0225f, 0, 0, 18);
  for (const float z : {-0.0110f, 0.0110f})
    g.block(steel_metal, {0.160f, 0.268f}, {0.0080f, 0.0140f}, 0.0024f, 0.0005f, z);
  g.plate(wood,
          {{-0.060f, 0.004f},
           {-0.084f, -0.026f},
           {-0.098f, -0.042f},
           {-0.118f, -0.042f},
           {-0.122f, 0.032f},
           {-0.066f, 0.042f}},
          0.036f, 0.012f);
  g.trigger(-0.008f, 0.002f, 0.066f, 0.032f);
  g.part("Butt");
  // Overlaps the wood above by 14 mm. That stub is part of the gun and stays when the butt is
  // hidden.
  g.plate(wood, {{-0.108f, -0.041f}, {-0.310f, -0.096f}, {-0.310f, 0.020f}, {-0.112f, 0.033f}}, 0.038f,
          0.012f);
  g.screw(-0.160f, -0.010f, 0.038f);
  g.block(rubber, {-0.320f, -0.308f}, {-0.098f, 0.022f}, 0.037f, 0.003f);
}

// Short and black, with a heat shield and spare shells on its side.
void street_sweeper(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.070f, 0.000f},
           {0.180f, 0.000f},
           {0.190f, 0.012f},
           {0.190f, 0.060f},
           {-0.050f, 0.060f},
           {-0.070f, 0.048f}},
          0.040f, 0.005f);
  g.seam({-0.066f, 0.186f}, 0.0160f, 0.0400f);
  g.block(shade, {0.044f, 0.126f}, {0.0280f, 0.0500f}, 0.0016f, 0, 0.0198f);
  g.block(steel_metal, {0.050f, 0.120f}, {0.0300f, 0.0480f}, 0.0026f, 0.0005f, 0.0198f);
  g.pin(steel_metal, {0.074f, 0.042f, 0.018f}, {0.076f, 0.042f, 0.038f}, 0.0044f, 10);
  for (const float x : {0.110f, 0.172f}) g.rivet(x, 0.0080f, 0.040f, 0.0030f);
  g.screw(0.150f, 0.0380f, 0.040f);
  g.back(-0.070f, {0.002f, 0.048f}, 0.038f);
  g.bar(dark_metal, {0.180f, 0.600f}, 0.042f, 0.0135f, 0, 0, 20);
  // Ten sides make the muzzle look angular beside the barrel with its twenty.
  g.bar(steel_metal, {0.588f, 0.6196f}, 0.042f, 0.0175f, 0, 0, 10);
  for (const float x : {0.594f, 0.606f}) g.block(shade, {x, x + 0.006f}, {0.0370f, 0.0470f}, 0.0344f, 0);
  g.bar(shade, {0.6190f, 0.6200f}, 0.042f, 0.0105f);
  g.bar(dark_metal, {0.200f, 0.440f}, 0.044f, 0.0205f, 0, 0, 20);
  for (int i = 0; i < 6; ++i) {
    const float x = 0.214f + 0.037f * static_cast<float>(i);
    g.block(shade, {x, x + 0.024f}, {0.0380f, 0.0460f}, 0.0414f, 0);
    // These sit higher for a wider shield: 8.5 mm to the side its surface is at about 0.0627, just
    // under their 0.0632.
    for (const float z : {-0.0085f, 0.0085f})
      g.block(shade, {x, x + 0.024f}, {0.0600f, 0.0632f}, 0.0050f, 0, z);
  }
  g.bar(dark_metal, {0.180f, 0.520f}, 0.012f, 0.0125f, 0, 0, 18);
  g.bar(steel_metal, {0.516f, 0.5260f}, 0.012f, 0.0132f, 0, 0, 18);
  g.block(dark_metal, {0.470f, 0.500f}, {0.0080f, 0.0480f}, 0.014f, 0.002f);
  g.plate(polymer,
          {{0.210f, -0.018f}, {0.380f, -0.012f}, {0.392f, 0.000f}, {0.392f, 0.022f}, {0.210f, 0.022f}},
          0.042f, 0.009f);
  g.ribs(rubber, {0.224f, 0.376f}, {-0.0060f, 0.0140f}, 0.0436f, 10);
  // A carrier with spare shells.
  g.block(dark_metal, {-0.036f, 0.056f}, {0.0100f, 0.0440f}, 0.0040f, 0.001f, -0.0215f);
  // The shells stand on the left side, 21 mm apart. Their centre is at z = -0.030, so a radius of
  // 8.8 mm reaches -0.0212, which sinks them 2.3 mm into the carrier.
  for (int i = 0; i < 4; ++i) {
    const float x = -0.022f + 0.021f * static_cast<float>(i);
    g.pin(accent, {x, 0.008f, -0.030f}, {x, 0.052f, -0.030f}, 0.0088f, 12);
    // Wider than the shell and starting 5 mm below it, so the brass covers its lower end; the
    // steel piece comes out 0.4 mm lower again.
    g.pin(brass_metal, {x, 0.003f, -0.030f}, {x, 0.014f, -0.030f}, 0.0094f, 12);
    g.pin(steel_metal, {x, 0.0026f, -0.030f}, {x, 0.0036f, -0.030f}, 0.0036f, 8);
  }
  g.block(dark_metal, {-0.044f, 0.184f}, {0.0580f, 0.0640f}, 0.020f, 0.001f);
  g.ribs(dark_metal, {-0.040f, 0.180f}, {0.0620f, 0.0680f}, 0.021f, 18);
  g.plate(dark_metal, {{0.548f, 0.050f}, {0.584f, 0.050f}, {0.572f, 0.0856f}, {0.566f, 0.0856f}}, 0.0040f,
          0.0008f);
  g.bar(accent, {0.5635f, 0.5665f}, 0.0832f, 0.0014f, 0, 0, 8);
  // Given 0.0865, just over the front post's 0.0856; change them together.
  peep(g, -0.030f, 0.0670f, 0.0865f);
  g.plate(polymer,
          {{-0.034f, 0.004f},
           {-0.046f, -0.032f},
           {-0.058f, -0.080f},
           {-0.046f, -0.090f},
           {-0.014f, -0.086f},
           {-0.010f, -0.040f},
           {0.004f, 0.004f}},
          0.033f, 0.008f);
  g.checks(rubber, {-0.0375f, -0.0130f}, {-0.074f, -0.022f}, 0.0342f, -0.24f, 11);
  g.trigger(0.006f, 0.002f, 0.066f, 0.030f);
  g.part("Butt");
  // Tube, strut and pad make an open butt. The tube's front is 2 mm inside the receiver, and the
  // pad encloses the rear ends of the other two.
  g.bar(dark_metal, {-0.270f, -0.068f}, 0.036f, 0.0075f);
  g.pin(dark_metal, {-0.266f, 0.036f, 0}, {-0.270f, -0.060f, 0}, 0.0075f, 12);
  g.block(rubber, {-0.280f, -0.264f}, {-0.070f, 0.050f}, 0.030f, 0.004f);
}

}  // namespace zrv::assets
