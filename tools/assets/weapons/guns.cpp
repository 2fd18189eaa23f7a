#include "assets/weapons/guns.h"

#include <glm/gtc/matrix_transform.hpp>

#include "assets/weapons/gunsmith.h"

namespace zrv::assets {
namespace {

using enum Stuff;

// A square slide over a polymer frame.
void service_pistol(Gunsmith& g) {
  g.block(dark_metal, {-0.052f, 0.143f}, {0.026f, 0.063f}, 0.027f, 0.0045f);
  g.ribs(polymer, {-0.046f, -0.018f}, {0.030f, 0.056f}, 0.0285f, 5);
  g.block(steel_metal, {0.020f, 0.052f}, {0.046f, 0.0645f}, 0.0245f, 0.002f);
  g.bar(steel_metal, {0.120f, 0.148f}, 0.039f, 0.0072f);
  g.block(dark_metal, {-0.048f, -0.040f}, {0.062f, 0.071f}, 0.016f, 0.001f);
  g.block(accent, {0.130f, 0.136f}, {0.062f, 0.070f}, 0.004f, 0.0008f);
  g.plate(polymer,
          {{-0.036f, 0.012f},
           {-0.052f, -0.052f},
           {-0.050f, -0.064f},
           {-0.008f, -0.064f},
           {0.010f, -0.004f},
           {0.052f, 0.004f},
           {0.136f, 0.008f},
           {0.136f, 0.027f},
           {-0.046f, 0.027f},
           {-0.050f, 0.018f}},
          0.025f, 0.004f);
  g.block(rubber, {-0.040f, -0.010f}, {-0.046f, -0.008f}, 0.0285f, 0.003f);
  g.trigger(0.010f, 0.004f, 0.046f, 0.027f);
  g.part("Magazine");
  g.plate(dark_metal, {{-0.030f, 0.010f}, {-0.048f, -0.062f}, {-0.014f, -0.062f}, {0.002f, 0.010f}}, 0.018f);
}

// Long, heavy and bright, with a fat barrel and a hammer.
void hand_cannon(Gunsmith& g) {
  g.plate(steel_metal,
          {{-0.060f, 0.018f},
           {0.199f, 0.012f},
           {0.199f, 0.050f},
           {0.176f, 0.072f},
           {0.020f, 0.072f},
           {0.010f, 0.064f},
           {-0.060f, 0.064f}},
          0.033f, 0.006f);
  g.ribs(dark_metal, {-0.054f, -0.022f}, {0.024f, 0.058f}, 0.0345f, 4);
  g.bar(dark_metal, {0.180f, 0.1992f}, 0.038f, 0.0105f);
  g.block(dark_metal, {0.040f, 0.186f}, {0.071f, 0.075f}, 0.012f, 0.001f);
  g.block(dark_metal, {0.176f, 0.190f}, {0.072f, 0.079f}, 0.005f, 0.001f);
  g.block(dark_metal, {-0.050f, -0.040f}, {0.063f, 0.074f}, 0.018f, 0.001f);
  g.plate(dark_metal, {{-0.071f, 0.040f}, {-0.058f, 0.028f}, {-0.054f, 0.046f}, {-0.066f, 0.056f}}, 0.010f,
          0.002f);
  g.plate(steel_metal,
          {{-0.044f, 0.000f},
           {0.060f, -0.004f},
           {0.070f, 0.004f},
           {0.180f, 0.004f},
           {0.180f, 0.016f},
           {-0.056f, 0.020f}},
          0.027f, 0.004f);
  g.plate(wood,
          {{-0.040f, 0.010f},
           {-0.058f, -0.030f},
           {-0.066f, -0.080f},
           {-0.058f, -0.086f},
           {-0.014f, -0.086f},
           {-0.010f, -0.050f},
           {0.012f, 0.004f}},
          0.034f, 0.008f);
  g.trigger(0.010f, -0.002f, 0.054f, 0.032f);
  g.part("Magazine");
  g.plate(steel_metal, {{-0.030f, 0.000f}, {-0.054f, -0.084f}, {-0.018f, -0.084f}, {0.002f, 0.000f}}, 0.022f);
}

// A box with a stub of a barrel and its magazine far ahead of the grip.
void machine_pistol(Gunsmith& g) {
  g.block(dark_metal, {-0.074f, 0.190f}, {0.004f, 0.062f}, 0.036f, 0.005f);
  g.ribs(polymer, {0.090f, 0.186f}, {0.012f, 0.050f}, 0.0375f, 6);
  g.bar(dark_metal, {0.185f, 0.232f}, 0.024f, 0.0125f);
  g.bar(steel_metal, {0.230f, 0.259f}, 0.024f, 0.0088f);
  g.block(dark_metal, {-0.060f, 0.170f}, {0.060f, 0.066f}, 0.014f, 0.001f);
  g.block(dark_metal, {0.165f, 0.176f}, {0.064f, 0.079f}, 0.006f, 0.001f);
  g.block(dark_metal, {-0.050f, -0.036f}, {0.064f, 0.078f}, 0.016f, 0.001f);
  g.block(steel_metal, {0.024f, 0.070f}, {0.030f, 0.050f}, 0.0375f, 0.001f);
  g.pin(steel_metal, {0.110f, 0.044f, -0.016f}, {0.110f, 0.044f, -0.034f}, 0.005f);
  g.plate(polymer,
          {{-0.030f, 0.008f}, {-0.044f, -0.062f}, {-0.040f, -0.070f}, {-0.008f, -0.070f}, {0.006f, 0.008f}},
          0.028f, 0.005f);
  g.block(polymer, {0.090f, 0.144f}, {-0.040f, 0.008f}, 0.032f, 0.004f);
  g.trigger(0.006f, 0.006f, 0.050f, 0.030f);
  g.part("Magazine");
  g.block(dark_metal, {0.101f, 0.133f}, {-0.121f, 0.000f}, 0.022f, 0.003f);
  g.part("Stock");
  g.plate(dark_metal, {{-0.081f, 0.010f}, {-0.070f, 0.010f}, {-0.070f, 0.058f}, {-0.081f, 0.050f}}, 0.030f,
          0.002f);
}

// Wood and a curved magazine.
void old_rifle(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.062f, 0.000f},
           {0.205f, 0.000f},
           {0.205f, 0.046f},
           {0.150f, 0.062f},
           {-0.040f, 0.062f},
           {-0.062f, 0.044f}},
          0.036f, 0.005f);
  g.ribs(dark_metal, {-0.010f, 0.130f}, {0.060f, 0.066f}, 0.020f, 6);
  g.block(steel_metal, {0.026f, 0.092f}, {0.030f, 0.044f}, 0.0375f, 0.001f);
  g.pin(steel_metal, {0.078f, 0.038f, 0.016f}, {0.078f, 0.038f, 0.038f}, 0.0045f);
  g.plate(wood, {{0.200f, -0.008f}, {0.350f, 0.000f}, {0.358f, 0.012f}, {0.358f, 0.030f}, {0.200f, 0.034f}},
          0.042f, 0.009f);
  g.plate(wood, {{0.205f, 0.040f}, {0.345f, 0.040f}, {0.345f, 0.058f}, {0.215f, 0.062f}}, 0.034f, 0.007f);
  g.bar(dark_metal, {0.200f, 0.585f}, 0.029f, 0.0088f);
  g.bar(dark_metal, {0.340f, 0.440f}, 0.049f, 0.0075f);
  g.block(dark_metal, {0.420f, 0.446f}, {0.018f, 0.060f}, 0.017f, 0.003f);
  g.bar(steel_metal, {0.572f, 0.609f}, 0.029f, 0.0125f, 0.0105f);
  // A post between two ears, and a notch to see it through.
  g.plate(dark_metal, {{0.528f, 0.028f}, {0.552f, 0.028f}, {0.546f, 0.070f}, {0.536f, 0.070f}}, 0.022f,
          0.002f);
  g.block(dark_metal, {0.539f, 0.543f}, {0.068f, 0.087f}, 0.0022f, 0.0002f);
  for (const float z : {-0.0095f, 0.0095f}) {
    g.plate(dark_metal, {{0.532f, 0.068f}, {0.550f, 0.068f}, {0.546f, 0.102f}, {0.538f, 0.102f}}, 0.003f,
            0.0005f, z);
    g.block(dark_metal, {0.168f, 0.176f}, {0.070f, 0.086f}, 0.006f, 0.0005f, 0.55f * z);
  }
  g.block(dark_metal, {0.165f, 0.215f}, {0.058f, 0.076f}, 0.018f, 0.003f);
  g.plate(wood,
          {{-0.036f, 0.004f}, {-0.058f, -0.070f}, {-0.050f, -0.082f}, {-0.018f, -0.082f}, {0.006f, 0.004f}},
          0.030f, 0.007f);
  g.trigger(0.010f, 0.002f, 0.070f, 0.032f);
  g.part("Magazine");
  g.plate(dark_metal,
          {{0.122f, 0.006f},
           {0.128f, -0.060f},
           {0.158f, -0.128f},
           {0.192f, -0.158f},
           {0.252f, -0.128f},
           {0.214f, -0.082f},
           {0.192f, -0.040f},
           {0.186f, 0.006f}},
          0.026f, 0.004f);
  g.part("Stock");
  g.plate(wood, {{-0.060f, 0.006f}, {-0.262f, -0.070f}, {-0.262f, 0.032f}, {-0.060f, 0.050f}}, 0.038f,
          0.009f);
  g.block(dark_metal, {-0.271f, -0.260f}, {-0.072f, 0.034f}, 0.036f, 0.003f);
}

// Black, with a carrying rail, a ribbed tube and a straight magazine.
void carbine(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.070f, 0.002f}, {0.150f, 0.002f}, {0.186f, 0.010f}, {0.186f, 0.050f}, {-0.070f, 0.050f}},
          0.036f, 0.004f);
  g.block(dark_metal, {-0.060f, 0.430f}, {0.050f, 0.058f}, 0.020f, 0.001f);
  g.ribs(dark_metal, {-0.056f, 0.428f}, {0.056f, 0.062f}, 0.021f, 16);
  g.block(steel_metal, {0.030f, 0.086f}, {0.020f, 0.038f}, 0.0375f, 0.001f);
  g.bar(polymer, {0.186f, 0.420f}, 0.026f, 0.0245f, 0.0235f, 0, 8);
  for (int i = 0; i < 6; ++i) {
    const float x = 0.206f + 0.035f * static_cast<float>(i);
    g.block(rubber, {x, x + 0.022f}, {0.020f, 0.032f}, 0.0495f, 0.001f);
  }
  g.bar(dark_metal, {0.415f, 0.572f}, 0.026f, 0.0085f);
  g.bar(dark_metal, {0.562f, 0.607f}, 0.026f, 0.0115f);
  g.plate(dark_metal, {{0.428f, 0.030f}, {0.462f, 0.030f}, {0.458f, 0.064f}, {0.436f, 0.064f}}, 0.010f,
          0.002f);
  g.block(dark_metal, {0.002f, 0.060f}, {0.060f, 0.070f}, 0.020f, 0.002f);
  g.ring(dark_metal, {-0.004f, 0.072f}, 0.081f, 0.0145f, 0.0125f);
  g.bar(dot, {0.0700f, 0.0702f}, 0.081f, 0.0008f);
  g.block(dark_metal, {0.104f, 0.170f}, {-0.030f, 0.006f}, 0.033f, 0.003f);
  g.plate(polymer,
          {{-0.034f, 0.004f}, {-0.058f, -0.078f}, {-0.046f, -0.088f}, {-0.014f, -0.084f}, {0.004f, 0.004f}},
          0.030f, 0.006f);
  g.trigger(0.006f, 0.002f, 0.066f, 0.030f);
  g.part("Magazine");
  g.plate(polymer, {{0.112f, -0.006f}, {0.124f, -0.146f}, {0.178f, -0.154f}, {0.166f, -0.006f}}, 0.024f,
          0.003f);
  g.part("Stock");
  g.bar(dark_metal, {-0.150f, -0.068f}, 0.026f, 0.0145f);
  g.plate(polymer,
          {{-0.110f, 0.006f}, {-0.150f, -0.022f}, {-0.226f, -0.058f}, {-0.226f, 0.046f}, {-0.110f, 0.046f}},
          0.034f, 0.005f);
  g.block(rubber, {-0.233f, -0.224f}, {-0.062f, 0.048f}, 0.034f, 0.003f);
}

// Sand-coloured and square, with a big sight and a fat brake.
void battle_rifle(Gunsmith& g) {
  g.plate(tan, {{-0.080f, 0.008f}, {0.360f, 0.008f}, {0.380f, 0.020f}, {0.380f, 0.060f}, {-0.080f, 0.060f}},
          0.042f, 0.005f);
  g.ribs(dark_metal, {-0.074f, 0.376f}, {0.060f, 0.067f}, 0.022f, 18);
  g.block(dark_metal, {0.022f, 0.094f}, {0.028f, 0.046f}, 0.0435f, 0.001f);
  g.block(rubber, {0.200f, 0.350f}, {0.026f, 0.038f}, 0.0435f, 0.001f);
  g.plate(polymer, {{-0.060f, -0.012f}, {0.190f, -0.012f}, {0.200f, 0.010f}, {-0.070f, 0.010f}}, 0.034f,
          0.003f);
  g.bar(dark_metal, {0.375f, 0.600f}, 0.028f, 0.0105f);
  g.bar(dark_metal, {0.590f, 0.654f}, 0.028f, 0.0165f);
  g.ribs(rubber, {0.600f, 0.646f}, {0.020f, 0.036f}, 0.0345f, 3);
  g.block(dark_metal, {0.372f, 0.414f}, {0.016f, 0.058f}, 0.022f, 0.003f);
  g.block(dark_metal, {0.000f, 0.110f}, {0.066f, 0.074f}, 0.026f, 0.002f);
  g.ring(dark_metal, {-0.012f, 0.090f}, 0.087f, 0.0145f, 0.0128f);
  g.ring(dark_metal, {0.084f, 0.124f}, 0.087f, 0.0170f, 0.0150f);
  g.bar(dot, {0.1200f, 0.1202f}, 0.087f, 0.0010f);
  g.plate(polymer, {{0.236f, 0.010f}, {0.230f, -0.080f}, {0.262f, -0.080f}, {0.268f, 0.010f}}, 0.026f,
          0.007f);
  g.plate(polymer,
          {{-0.036f, -0.006f}, {-0.060f, -0.084f}, {-0.048f, -0.096f}, {-0.014f, -0.092f}, {0.004f, -0.006f}},
          0.032f, 0.006f);
  g.trigger(0.006f, -0.010f, 0.070f, 0.030f);
  g.part("Magazine");
  g.plate(tan, {{0.120f, 0.000f}, {0.132f, -0.150f}, {0.196f, -0.167f}, {0.190f, 0.000f}}, 0.028f, 0.004f);
  g.part("Stock");
  g.plate(tan,
          {{-0.080f, 0.002f},
           {-0.130f, -0.012f},
           {-0.170f, -0.070f},
           {-0.286f, -0.078f},
           {-0.286f, 0.050f},
           {-0.240f, 0.066f},
           {-0.150f, 0.066f},
           {-0.140f, 0.056f},
           {-0.080f, 0.056f}},
          0.038f, 0.005f);
  g.block(rubber, {-0.296f, -0.284f}, {-0.080f, 0.052f}, 0.038f, 0.003f);
}

// Two barrels side by side and a grip like a pirate's.
void sawn_off(Gunsmith& g) {
  for (const float z : {-0.0145f, 0.0145f}) {
    g.bar(dark_metal, {0.030f, 0.420f}, 0.030f, 0.0145f, 0.0138f, z, 14);
    g.bar(rubber, {0.4195f, 0.4204f}, 0.030f, 0.0105f, 0, z);
  }
  g.block(dark_metal, {0.050f, 0.416f}, {0.038f, 0.046f}, 0.008f, 0.001f);
  g.bar(brass_metal, {0.404f, 0.410f}, 0.049f, 0.0035f);
  g.plate(steel_metal,
          {{-0.050f, 0.010f},
           {0.060f, -0.004f},
           {0.074f, 0.010f},
           {0.074f, 0.040f},
           {0.020f, 0.050f},
           {-0.030f, 0.046f}},
          0.046f, 0.007f);
  g.plate(dark_metal, {{-0.044f, 0.044f}, {-0.026f, 0.044f}, {-0.034f, 0.062f}, {-0.048f, 0.064f}}, 0.008f,
          0.002f, 0.010f);
  g.plate(dark_metal, {{-0.044f, 0.044f}, {-0.026f, 0.044f}, {-0.034f, 0.062f}, {-0.048f, 0.064f}}, 0.008f,
          0.002f, -0.010f);
  g.plate(wood, {{0.076f, -0.006f}, {0.230f, 0.004f}, {0.246f, 0.014f}, {0.246f, 0.026f}, {0.076f, 0.026f}},
          0.050f, 0.010f);
  g.plate(wood,
          {{-0.040f, 0.010f},
           {-0.080f, -0.030f},
           {-0.130f, -0.088f},
           {-0.176f, -0.104f},
           {-0.180f, -0.076f},
           {-0.146f, -0.034f},
           {-0.100f, 0.020f},
           {-0.046f, 0.044f}},
          0.036f, 0.010f);
  g.trigger(-0.010f, 0.004f, 0.062f, 0.030f);
}

// A long barrel over a tube, with a sliding fore-end.
void pump_gun(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.070f, 0.000f},
           {0.160f, 0.000f},
           {0.172f, 0.014f},
           {0.172f, 0.050f},
           {0.120f, 0.060f},
           {-0.040f, 0.060f},
           {-0.070f, 0.044f}},
          0.038f, 0.006f);
  g.block(steel_metal, {0.044f, 0.110f}, {0.028f, 0.046f}, 0.0395f, 0.001f);
  g.bar(dark_metal, {0.165f, 0.680f}, 0.040f, 0.0125f, 0.0120f, 0, 14);
  g.bar(rubber, {0.6795f, 0.6804f}, 0.040f, 0.0092f);
  g.bar(dark_metal, {0.165f, 0.600f}, 0.012f, 0.0118f);
  g.bar(steel_metal, {0.596f, 0.622f}, 0.012f, 0.0140f, 0.0120f);
  g.block(dark_metal, {0.560f, 0.584f}, {0.006f, 0.046f}, 0.012f, 0.002f);
  g.bar(brass_metal, {0.660f, 0.667f}, 0.056f, 0.0035f);
  g.bar(wood, {0.270f, 0.450f}, 0.012f, 0.0250f, 0.0235f, 0, 10);
  for (int i = 0; i < 6; ++i) {
    const float x = 0.290f + 0.024f * static_cast<float>(i);
    g.bar(wood, {x, x + 0.010f}, 0.012f, 0.0268f, 0, 0, 10);
  }
  g.plate(wood,
          {{-0.060f, 0.004f},
           {-0.084f, -0.026f},
           {-0.100f, -0.044f},
           {-0.134f, -0.046f},
           {-0.146f, 0.028f},
           {-0.066f, 0.050f}},
          0.038f, 0.010f);
  g.trigger(-0.008f, 0.002f, 0.066f, 0.032f);
  g.part("Stock");
  g.plate(wood, {{-0.120f, -0.042f}, {-0.310f, -0.096f}, {-0.310f, 0.020f}, {-0.130f, 0.032f}}, 0.038f,
          0.010f);
  g.block(rubber, {-0.320f, -0.308f}, {-0.098f, 0.022f}, 0.037f, 0.003f);
}

// Short and black, with a heat shield and spare shells on its side.
void street_sweeper(Gunsmith& g) {
  g.plate(dark_metal,
          {{-0.070f, 0.000f},
           {0.180f, 0.000f},
           {0.190f, 0.012f},
           {0.190f, 0.062f},
           {-0.050f, 0.062f},
           {-0.070f, 0.048f}},
          0.040f, 0.005f);
  g.block(steel_metal, {0.050f, 0.120f}, {0.030f, 0.048f}, 0.0415f, 0.001f);
  g.bar(dark_metal, {0.180f, 0.600f}, 0.042f, 0.0135f, 0, 0, 14);
  g.bar(dark_metal, {0.588f, 0.620f}, 0.042f, 0.0175f, 0, 0, 8);
  g.bar(polymer, {0.200f, 0.440f}, 0.044f, 0.0205f, 0, 0, 10);
  for (int i = 0; i < 6; ++i) {
    const float x = 0.216f + 0.037f * static_cast<float>(i);
    g.block(rubber, {x, x + 0.020f}, {0.038f, 0.050f}, 0.0425f, 0.001f);
  }
  g.bar(dark_metal, {0.180f, 0.520f}, 0.012f, 0.0125f);
  g.plate(polymer,
          {{0.210f, -0.018f}, {0.380f, -0.012f}, {0.390f, 0.000f}, {0.390f, 0.022f}, {0.210f, 0.022f}},
          0.042f, 0.008f);
  for (int i = 0; i < 4; ++i) {
    const float x = -0.022f + 0.021f * static_cast<float>(i);
    g.pin(accent, {x, 0.008f, -0.028f}, {x, 0.050f, -0.028f}, 0.0088f);
    g.pin(brass_metal, {x, 0.003f, -0.028f}, {x, 0.014f, -0.028f}, 0.0094f);
  }
  g.ribs(dark_metal, {-0.040f, 0.180f}, {0.060f, 0.068f}, 0.020f, 9);
  g.plate(dark_metal, {{0.556f, 0.050f}, {0.580f, 0.050f}, {0.572f, 0.088f}, {0.564f, 0.090f}}, 0.008f,
          0.002f);
  g.plate(polymer,
          {{-0.034f, 0.004f}, {-0.058f, -0.080f}, {-0.046f, -0.090f}, {-0.014f, -0.086f}, {0.004f, 0.004f}},
          0.032f, 0.006f);
  g.trigger(0.006f, 0.002f, 0.066f, 0.030f);
  g.part("Stock");
  g.bar(dark_metal, {-0.270f, -0.068f}, 0.036f, 0.0075f);
  g.pin(dark_metal, {-0.266f, 0.036f, 0}, {-0.270f, -0.060f, 0}, 0.0075f);
  g.block(rubber, {-0.280f, -0.264f}, {-0.070f, 0.050f}, 0.030f, 0.004f);
}

struct Entry {
  const char* file;
  void (*make)(Gunsmith& g);
};

// clang-format off
constexpr Entry DETAILED[] = {
    {"UGP/Pistol_1",           service_pistol},
    {"UGP/Pistol_2",           hand_cannon},
    {"UGP/SubmachineGun_1",    machine_pistol},
    {"UGP/AssaultRifle_1",     carbine},
    {"UGP/AssaultRifle_2",     old_rifle},
    {"UGP/AssaultRifle_4",     battle_rifle},
    {"UGP/Shotgun_SawedOff",   sawn_off},
    {"UGP/Shotgun_1",          pump_gun},
    {"UGP/Shotgun_ShortStock", street_sweeper},
};
// Stand in for a slot whose own model is missing. Nothing turns these: their barrels run along -z.
constexpr Entry PLAIN[] = {
    {"sidearm", service_pistol},
    {"rifle",   old_rifle},
    {"close",   sawn_off},
};
// clang-format on

Model made(const Entry& entry) {
  Gunsmith g;
  entry.make(g);
  return g.model("gun");
}

}  // namespace

std::vector<Gun> guns() {
  std::vector<Gun> out;
  for (const Entry& e : DETAILED) out.push_back({e.file, made(e)});
  for (const Entry& e : PLAIN) {
    Gun& gun = out.emplace_back(Gun{e.file, made(e)});
    for (Node& part : gun.model.nodes)
      for (Surface& s : part.surfaces)
        s.mesh = placed(std::move(s.mesh), glm::rotate(glm::mat4(1), 1.57079633f, glm::vec3(0, 1, 0)));
  }
  return out;
}

}  // namespace zrv::assets
