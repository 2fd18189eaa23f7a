// Builds the facades of the block's four playable buildings from a fixed plan: a brick shell, windows, shop
// fronts, signboards, awnings and roof edges, in four draw calls for each building.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/quality/quality.h"
#include "engine/resources/model.h"
#include "engine/scene/mesh_node.h"

namespace zrv {

class ZrvStreetDressing {
 public:
  static const std::array<Vec3f, 4> CENTERS;
  static const std::array<Vec3f, 4> OUTWARD;
  static constexpr std::array<std::string_view, 4> SLOTS{"brick", "dark", "trim", "paint"};

  struct Piece {
    std::string_view kind;
    std::size_t slot = 0;  // in SLOTS
    Transform place;       // in the building's frame, with the size in it
    Color color;
    bool optional = false;  // left out at the low tier
  };
  struct Budget {
    int instances = 0, triangles = 0, nodes = 0, batches = 0, materials = 0, base_meshes = 0;
    bool operator==(const Budget&) const = default;
  };
  struct Report {
    QualityTier tier;
    std::array<std::vector<Piece>, 4> buildings;
    Budget budget;
    std::string geometry_signature;  // SHA-256; equal for equal geometry
  };

  ZrvStreetDressing();

  // Does nothing when it was built for that tier last.
  const Report& build(QualityTier tier = QualityTier::low);
  const std::optional<Report>& report() const { return report_; }
  // "ReplacementGroup0" at the first building's centre with the other groups below it. Builds at the low tier
  // first when nothing has been built. Its nodes carry the tag "zrv_low_instance_count".
  ModelPtr bake_scene();

  static std::vector<Piece> plan(int building, QualityTier tier);

 private:
  std::unique_ptr<Node3D> make_group(int building, const std::vector<Piece>& pieces) const;

  std::array<MeshPtr, 4> meshes_;  // by slot
  std::array<MaterialPtr, 4> materials_;
  std::optional<Report> report_;
  ModelPtr baked_;
};

}  // namespace zrv
