// Wet ground mirrors the street, dimly and in small, so simple shapes stand there for most things. Nodes are
// no part of that picture until they say so. The ground is whatever shows baked light, at height 0.
#pragma once

#include <vector>

#include "engine/scene/mesh_node.h"

namespace zrv {

// What of a node wet ground shows. lights: what of it shines; shape: all of it, and nobody sees it but there.
enum class Reflected { no, lights, shape };

void set_reflected(Node& node, Reflected how);
Reflected reflected(const Node& node);

// Boxes that stand for the parent there, with their sizes in their transforms. All that there are share one
// draw call.
Instances& add_reflection(Node& parent, std::vector<Instances::Instance> boxes,
                          const Color& light = {0, 0, 0}, float energy = 3.0f);

}  // namespace zrv
