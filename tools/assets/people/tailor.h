// What bodies and clothes are made of. Lengths in metres; the left side is described, the right follows.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/lib/shell.h"
#include "assets/people/head.h"

namespace zrv::assets {

// Rows of the body's colours.
enum Tone : int {
  skin,
  top,
  top_dark,
  top_light,
  inner,
  bottom,
  bottom_dark,
  bottom_light,
  shoe,
  shoe_light,
  sole,
  lace,
  metal,
  accent,
  printed,  // as the top; the game may lay a picture on it
  tones
};

enum class Layer { body, head, hair };

struct Piece {
  Layer layer = Layer::body;
  Field shape;  // gives the shading
  Field solid;  // what throws shade on others
  Shell shell;
  std::size_t triangles = 0;  // of both sides
  bool half = false;          // the shell is the left half
  float rim = 0;              // thickness shown at open edges
  std::string carried;        // by this bone, without its side, and stiff; empty: bends as the body does
  std::function<void(Vertex&)> follows;  // if given: which bones, and how much
  bool within = false;                   // under others until a joint bends, but as bright as they are
};

struct Build {
  bool woman = false;
  float girth = 1;      // of trunk and limbs
  float shoulders = 1;  // width of the upper trunk
  float belly = 0;
};

// Cloth over the trunk: metres it stands off at the chest, the waist and the hem.
struct Fit {
  float chest = 0.008f, waist = 0.014f, hem = 0.010f;
};

Field trunk(const Build& build, const Fit& fit);
// Sleeves in a T; `loose` at the upper arm, the elbow and the wrist. The upper arm stays thin enough for
// the bands that show a fighter's side.
Field sleeves(const Build& build, glm::vec3 loose);
// Trousers; `loose` at the thigh, the knee and the ankle.
Field legs(const Build& build, glm::vec3 loose);
Field hands(const Build& build);

// A standing collar to be joined with a top: one cloth, no seam that could gape.
Field collar_tube(float wide);
// A roll of cloth around the neck: hoods, thick collars. `fall`: how much lower it lies in front.
Field ring_around_neck(glm::vec3 middle, float side, float depth, float thick, float fall);

// Regions to cut and paint with; all hold on both sides of the body.
Region within(std::vector<Region> regions);  // where all of them hold
Region outside(const Region& region);
Region above(float y);
Region below(float y);
Region rows(float low, float high);        // a band of heights
Region columns(float middle, float half);  // bands at the same distance left and right
Region depths(float back, float front);    // between two places on z
Region ahead();                            // the front half
Region sleeve_from(float x);               // both arms from there outwards
Region neckline(float y, float slope);     // around the neck, above a plane that falls to the front
// A scoop in front of the neck: `deep` is its lowest point.
Region scoop(float deep, float half_width);

// How closely a surface is followed, and where. Nearly everything is the same on both sides, so only the left
// half is made and mirrored at the end.
struct Weave {
  Bounds box{{-0.78f, -0.02f, -0.24f}, {0.78f, 1.60f, 0.26f}};  // everybody fits in here
  float cell = 0.012f;
  bool whole = false;  // both sides for what isn't alike
};
constexpr float FINE = 0.0055f;

// Triangles over `shape`, cut to `keep`.
Piece sewn(Field shape, const Region& area, int tone, std::size_t triangles, float rim = 0.018f,
           const Weave& weave = {});
// A patch of cloth that stands off another by `off`, within `area`: pockets, bands, lapels.
Piece patch(const Field& under, const Region& area, int tone, std::size_t triangles, float off = 0.005f);
// A cord that lies on a shape from one height to another, `aside` from the middle.
Piece cord(const Field& on, float aside, float low, float high, int tone);

std::vector<Piece> sneakers(float high);
std::vector<Piece> boots();

}  // namespace zrv::assets
