// Heads: the shape under the hair, and the picture painted on it.
#pragma once

#include "assets/lib/field.h"
#include "assets/lib/image.h"
#include "assets/lib/shell.h"

namespace zrv::assets {

// What makes one face differ from the next; 1 is the middle of all.
struct Face {
  float jaw = 1, chin = 1, cheeks = 1, nose = 1, nose_width = 1, lips = 1, brow = 1, neck = 1, ears = 1;
  float eyes = 1;         // size of the painted eye
  float brow_weight = 1;  // of the painted eyebrow
  float brow_tilt = 0;    // radians, inner ends down
  float stubble = 0;      // 0 shaved, 1 dark
  float lashes = 0;       // 1 for a drawn upper lid
  std::uint32_t skin = 0xcc9c7e, iris = 0x5b3b22, hair = 0x2a1d14, cap = 0x2f3d57;
  std::uint32_t lipstick = 0;  // bright, or the recolouring takes it for hair; 0 for none
};

Field bare_head(const Face& face);  // without ears: what hair lies on
Field head_shape(const Face& face);

// Paints of a head's shell: the picture has a fine area for the face and a coarse one for the rest.
// What lies below the neck is cut from the same shell but drawn with the body.
enum HeadArea : int { face_area, left_area, right_area, hair_area, cap_area, bust_area };
void split_head(Shell& left_half);
void name_sides(Shell& head);  // once both halves are there
glm::vec2 head_uv(glm::vec3 at, int area);
glm::vec2 hair_uv(float open, int area);  // hair and caps are on the same picture

// `all` darkens what lies in corners.
Image head_picture(const Face& face, const Field& head, const Field& all);

}  // namespace zrv::assets
