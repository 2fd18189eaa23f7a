// What heroes' costumes are cut from: the suit below them all, and the shapes of hoods, masks and capes.
#pragma once

#include "assets/people/tailor.h"

namespace zrv::assets {

using Pieces = std::vector<Piece>;

inline const Weave HEAD{{{-0.22f, 1.48f, -0.24f}, {0.22f, 2.02f, 0.26f}}, 0.007f},
    SHOULDERS{{{-0.42f, 1.20f, -0.22f}, {0.42f, 1.80f, 0.22f}}, 0.008f},
    BACK{{{-0.30f, 0.95f, -0.42f}, {0.30f, 1.62f, 0.05f}}, 0.008f},
    COAT{{{-0.40f, 0.12f, -0.44f}, {0.40f, 1.66f, 0.34f}}, 0.012f};
inline const Region EVERYWHERE = below(3.0f);

// Broad where a hero should be.
Field torso(const Build& build, float loose);
// From neck to toes; what the costumes hang on.
Pieces suit(const Build& build, Tone jacket = top, Tone flanks = top_dark);

Piece stiff(Piece piece, const char* carrier);
// Hoods and masks end at the neck and bend with it.
Piece over_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim = 0.014f);
Piece on_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim = 0.014f);

// A skull that leaves nothing of the face.
Field casque(float more);
// Open to the front.
Field hood(float size);
Region hood_opening();
// The place on a shape that one sees at `at` from the front.
glm::vec3 on_front(const Field& shape, glm::vec2 at);

// Hangs from the shoulders, `wide` at its lower end; open in front unless it is a coat.
Field skirt(float low, float wide, float back);
Field folds(const Field& cloth, float deep);
// What one sees of a cape or coat from within.
Piece lining(const Field& cloth, const Region& area, int tone, std::size_t triangles, const Weave& weave);

}  // namespace zrv::assets
