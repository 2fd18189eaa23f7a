// Nodes that are seen: a mesh, or many copies of one.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/mesh.h"
#include "engine/scene/visual.h"

namespace zrv {

class MeshNode : public Visual {
 public:
  explicit MeshNode(std::string name = {}, MeshPtr shown = nullptr, MaterialPtr worn = nullptr)
      : Visual(std::move(name)), mesh(std::move(shown)), material(std::move(worn)) {}

  // A mesh with a skin follows the nearest Skeleton above this node.
  MeshPtr mesh;
  MaterialPtr material;                        // for all surfaces, in place of their own
  std::vector<MaterialPtr> surface_materials;  // null or missing: the surface's own
  MaterialPtr overlay;                         // drawn once more on top: outlines seen through walls
  bool overlay_shown = true;

  Vec4f instance_value{0.0f};  // for a shader of our own: what differs between nodes of one material
  float extra_margin = 0.0f;   // metres added to the bounds when asking whether the camera sees it

  // The material that a surface is drawn with: the node's, else the node's for that surface, else the
  // surface's own.
  MaterialPtr active_material(std::size_t surface) const;
  void set_surface_material(std::size_t surface, MaterialPtr worn);

  Box3 bounds() const override { return mesh ? mesh->bounds() : Box3(); }
  Drawn drawn() const override { return Drawn::mesh; }
  std::string_view type_name() const override { return "MeshNode"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<MeshNode>(); }
};

class Instances : public MeshNode {
 public:
  struct Instance {
    Transform transform;
    Color color{};      // multiplied with the material's
    float roll = 0.0f;  // radians in the picture plane, for materials that face the camera
  };

  using MeshNode::MeshNode;
  std::vector<Instance> instances;
  int visible_count = -1;  // the first so many; -1: all

  std::size_t shown_count() const;
  Box3 bounds() const override;
  Drawn drawn() const override { return Drawn::copies; }
  std::string_view type_name() const override { return "Instances"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Instances>(); }
};

}  // namespace zrv
