/*
 * Makes the visible parts of a model from glTF records: pictures, materials and meshes.
 * PictureReader and MeshReader work in steps, with read_on() called until it gives false and the
 * result fetched afterwards. The lists depend on each other by index: textures point to images,
 * materials to textures and surfaces to materials, so each list keeps the file's order, with null
 * where a texture is missing. Wrong numbers in materials fall back to defaults, whereas a damaged
 * surface makes the whole mesh null.
 */
#include "engine/resources/gltf_surfaces.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/resources.h"

namespace zrv {
namespace {

// The sRGB curve, from linear light to screen values: 0.5 becomes about 0.735. Values below zero
// take the straight part, where pow() would give no number.
float encoded(float c) {
  return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1.0f / 2.4f) - 0.055f;
}

}  // namespace

// The curve is for colours only; the fourth part, the opacity, stays as it is.
Color to_screen(const Vec4f& c) {
  return {encoded(c.x), encoded(c.y), encoded(c.z), c.w};
}

PictureReader::PictureReader(const GltfData& data, std::int64_t image, KnownPictures& pictures,
                             const Resources* files)
    : pictures_(pictures) {
  const Json& record = data.item("images", image);
  name_ = text_in(record, "uri");  // from the top of the resources: "/Art/Street/tar_Rough.webp"
  if (name_.starts_with('/')) {
    // bytes_ only points into own_file_, which must stay unchanged until the picture is read. A
    // file that cannot be read, or no resources at all, leaves no bytes.
    own_file_ = files ? files->read(std::string_view(name_).substr(1)).value_or("") : "";
    bytes_ = {reinterpret_cast<const std::uint8_t*>(own_file_.data()), own_file_.size()};
  } else {
    name_ = text_in(record, "name");
    bytes_ = data.view(index_in(record, "bufferView"));
  }
  // Looked up by content and not by name, so a picture used by several models can be shared. When
  // it is known already, no decoder is made and the first read_on() gives false.
  texture_ = pictures_.find(bytes_);
  if (!texture_) image_.emplace(bytes_);
}

bool PictureReader::read_on() {
  if (!image_) return false;
  if (image_->read_on()) return true;
  // The call that finishes the decoding also registers the texture and gives false. Letting go of
  // the decoder makes further calls harmless.
  texture_ = pictures_.add(bytes_, image_->image(), name_);
  image_.reset();
  return false;
}

namespace {

std::vector<TexturePtr> read_textures(const GltfData& data, const std::vector<TexturePtr>& images) {
  std::vector<TexturePtr> textures;
  for (std::size_t i = 0; i < data.count("textures"); ++i) {
    const Json& record = data.item("textures", static_cast<std::int64_t>(i));
    const Json& webp = field(field(record, "extensions"), "EXT_texture_webp");
    // The WebP source goes before the plain one when a texture has both.
    const auto source = index_in(webp.is_null() ? record : webp, "source");
    textures.push_back(source >= 0 && source < static_cast<std::int64_t>(images.size())
                           ? images[static_cast<std::size_t>(source)]
                           : nullptr);
  }
  return textures;
}

// The defaults are those of the glTF format where a field is missing, such as 1 for metallic and
// roughness. A texture number that is missing or outside the list gives no texture.
MaterialPtr read_material(const Json& record, const std::vector<TexturePtr>& textures) {
  const auto texture = [&](const Json& owner, std::string_view key) {
    const auto index = index_in(field(owner, key), "index");
    return index >= 0 && index < static_cast<std::int64_t>(textures.size())
               ? textures[static_cast<std::size_t>(index)]
               : nullptr;
  };
  auto m = std::make_shared<Material>();
  const Json& base = field(record, "pbrMetallicRoughness");
  const Json& extensions = field(record, "extensions");
  m->name = text_in(record, "name");
  m->color = to_screen(vector_in(base, "baseColorFactor", Vec4f(1.0f)));
  m->metallic = real_in(base, "metallicFactor", 1.0f);
  m->roughness = real_in(base, "roughnessFactor", 1.0f);
  m->texture = texture(base, "baseColorTexture");
  m->roughness_texture = texture(base, "metallicRoughnessTexture");
  m->normal_texture = texture(record, "normalTexture");
  m->normal_strength = real_in(field(record, "normalTexture"), "scale", 1.0f);
  m->emission = to_screen(vector_in(record, "emissiveFactor", Vec4f(0, 0, 0, 1)));
  m->emission_texture = texture(record, "emissiveTexture");
  m->emission_energy =
      real_in(field(extensions, "KHR_materials_emissive_strength"), "emissiveStrength", 1.0f);
  m->clear_coat = real_in(field(extensions, "KHR_materials_clearcoat"), "clearcoatFactor", 0.0f);
  const std::string alpha = text_in(record, "alphaMode");
  if (alpha == "MASK") m->blend = Material::Blend::cut;
  if (alpha == "BLEND") m->blend = Material::Blend::alpha;
  if (field(record, "doubleSided") == true) m->faces = Material::Faces::both;
  // The extension's record is usually empty; its presence alone switches the light off.
  m->lit = field(extensions, "KHR_materials_unlit").is_null();
  return m;
}

void read_skin_weights(const GltfData& data, const Json& parts, Surface& s) {
  const std::vector<Vec4f> bones = data.numbers(index_in(parts, "JOINTS_0"));
  const std::vector<Vec4f> weights = data.numbers(index_in(parts, "WEIGHTS_0"));
  // Bones and weights must be there for each vertex, otherwise the surface stays without a skin.
  if (bones.size() != s.vertices.size() || weights.size() != s.vertices.size()) return;
  s.skin.resize(bones.size());
  for (std::size_t i = 0; i < bones.size(); ++i) {
    std::array<int, 4> order{0, 1, 2, 3};
    // Puts the strongest bone first and scales the weights to a sum of 1. Weights of 0.1, 0.6, 0,
    // 0.1 sum up to 0.8 and become 0.75, 0.125, 0.125, 0, with the bones in the same order. The
    // lower bound on the sum prevents a division by zero when all four are 0.
    std::ranges::sort(order, std::greater(), [&](int k) { return weights[i][k]; });
    const float sum = std::max(weights[i].x + weights[i].y + weights[i].z + weights[i].w, 1e-6f);
    for (std::size_t k = 0; k < 4; ++k) {
      s.skin[i].bones[k] = static_cast<std::uint8_t>(std::clamp(bones[i][order[k]], 0.0f, 255.0f));
      s.skin[i].weights[k] = weights[i][order[k]] / sum;
    }
  }
}

// Fills one surface and gives false when it cannot be drawn: no positions, no indices, a mode
// other than triangles (4) or lines (1), or an index without a vertex. Missing normals, texture
// places or colours are no failure; the vertices keep their defaults there.
bool read_surface(const GltfData& data, const Json& record, Surface& s) {
  const Json& parts = field(record, "attributes");
  const std::vector<Vec4f> positions = data.numbers(index_in(parts, "POSITION"));
  const std::vector<Vec4f> normals = data.numbers(index_in(parts, "NORMAL"));
  const std::vector<Vec4f> uvs = data.numbers(index_in(parts, "TEXCOORD_0"));
  const std::vector<Vec4f> colors = data.numbers(index_in(parts, "COLOR_0"));
  if (positions.empty()) return false;
  s.vertices.resize(positions.size());
  for (std::size_t i = 0; i < positions.size(); ++i) {
    Vertex& v = s.vertices[i];
    v.position = Vec3f(positions[i]);
    if (i < normals.size()) v.normal = Vec3f(normals[i]);
    if (i < uvs.size()) v.uv = Vec2f(uvs[i]);
    if (i < colors.size()) v.color = to_screen(colors[i]);
  }
  const auto indices = index_in(record, "indices");
  // Without an index list the vertices are used in their order. A list that is named but damaged
  // comes back empty and fails below.
  if (indices >= 0)
    s.indices = data.whole_numbers(indices);
  else
    for (std::uint32_t i = 0; i < positions.size(); ++i) s.indices.push_back(i);
  const auto mode = index_in(record, "mode", 4);
  s.lines = mode == 1;
  if ((mode != 4 && mode != 1) || s.indices.empty()) return false;
  // Further index lists over the same vertices, each with its error. One without an error gets a
  // very large one, and an empty or wrong list fails the whole surface.
  for (const Json& detail : field(field(record, "extras"), "details"))
    s.details.push_back({data.whole_numbers(index_in(detail, "indices")), real_in(detail, "error", 1e9f)});
  const auto outside = [&](const std::vector<std::uint32_t>& list) {
    return std::ranges::any_of(list, [&](std::uint32_t i) { return i >= positions.size(); });
  };
  if (outside(s.indices)) return false;
  for (const Detail& detail : s.details)
    if (detail.indices.empty() || outside(detail.indices)) return false;
  // Comes after the index test, so that normals are only computed from indices that have a vertex.
  if (normals.empty() && !s.lines) s.make_normals(false);
  read_skin_weights(data, parts, s);
  return true;
}

}  // namespace

std::vector<MaterialPtr> read_materials(const GltfData& data, const std::vector<TexturePtr>& images) {
  const std::vector<TexturePtr> textures = read_textures(data, images);
  std::vector<MaterialPtr> materials;
  for (std::size_t i = 0; i < data.count("materials"); ++i)
    materials.push_back(read_material(data.item("materials", static_cast<std::int64_t>(i)), textures));
  return materials;
}

MeshReader::MeshReader(const GltfData& data, std::int64_t mesh, const std::vector<MaterialPtr>& materials,
                       std::shared_ptr<const Skin> skin)
    : data_(data), parts_(field(data.item("meshes", mesh), "primitives")), materials_(materials) {
  // Without parts mesh_ stays null: read_on() gives false at once and the caller sees a damaged
  // mesh.
  if (!parts_.is_array() || parts_.empty()) return;
  mesh_ = std::make_shared<Mesh>();
  mesh_->name = text_in(data.item("meshes", mesh), "name");
  mesh_->skin = std::move(skin);
}

// Reads one surface in a call and, once all are there, lets settling_ work on the finished mesh
// until it has nothing left. A mesh of 3 parts takes 3 calls for its surfaces before the settling
// begins.
bool MeshReader::read_on() {
  if (!mesh_) return false;
  if (settling_) return settling_->go_on();
  // The number of surfaces so far is the index of the next part, so it must be taken before the
  // new surface is added.
  const Json& part = parts_[mesh_->surfaces.size()];
  Surface& s = mesh_->surfaces.emplace_back();
  if (!read_surface(data_, part, s)) {
    mesh_ = nullptr;
    return false;
  }
  const auto material = index_in(part, "material");
  if (material >= 0 && material < static_cast<std::int64_t>(materials_.size()))
    s.material = materials_[static_cast<std::size_t>(material)];
  if (s.material) s.name = s.material->name;
  if (mesh_->surfaces.size() == parts_.size()) settling_.emplace(*mesh_);
  return true;
}

}  // namespace zrv
