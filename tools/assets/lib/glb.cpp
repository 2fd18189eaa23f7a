#include "assets/lib/glb.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/gtc/type_ptr.hpp>
#include <glm/matrix.hpp>
#include <map>
#include <set>
#include <utility>

#include "assets/lib/details.h"
#include "base/json.h"

namespace zrv::assets {
namespace {

// Numbers of the format.
constexpr int SIGNED_BYTE = 5120, BYTE = 5121, SHORT = 5123, INT = 5125, FLOAT = 5126;
constexpr int VERTICES = 34962, INDICES = 34963;

template <class T>
Json list(const T& vector) {
  Json out = Json::array();
  for (typename T::length_type i = 0; i < vector.length(); ++i) out.push_back(vector[i]);
  return out;
}

Json list(const glm::quat& q) {
  return {q.x, q.y, q.z, q.w};
}

struct Bones {
  glm::u8vec4 joints{0}, weights{0};
};

// The format wants each bone once, and weights that add up to exactly one.
Bones bones_of(const Vertex& vertex) {
  const glm::u8vec4 joints = glm::make_vec4(vertex.joints.data());
  glm::vec4 shares = vertex.weights;
  for (int i = 1; i < 4; ++i)
    for (int first = 0; first < i; ++first)
      if (joints[first] == joints[i]) shares[first] += std::exchange(shares[i], 0.0f);
  Bones out;
  float sum = 0;
  int given = 0;
  for (int i = 0; i < 4; ++i) {
    sum += shares[i];
    const int due = static_cast<int>(std::round(sum * 255.0f)) - given;
    given += due;
    if (due == 0) continue;
    out.joints[i] = joints[i];
    out.weights[i] = static_cast<std::uint8_t>(due);
  }
  return out;
}

class Writer {
 public:
  explicit Writer(const Model& model) : model_(model) {}

  Bytes run() {
    json_["asset"] = {{"version", "2.0"}, {"generator", "zrv_assets"}};
    json_["scene"] = 0;
    json_["scenes"] = {{{"nodes", Json::array()}}};
    json_["nodes"] = Json::array();
    for (std::size_t i = 0; i < model_.nodes.size(); ++i) node(i);
    for (const Material& m : model_.materials) material(m);
    for (const Image& i : model_.images) image(i);
    for (const Skin& s : model_.skins) skin(s);
    for (const Clip& c : model_.clips) clip(c);
    if (!used_.empty()) json_["extensionsUsed"] = used_;
    if (!needed_.empty()) json_["extensionsRequired"] = needed_;
    return joined();
  }

 private:
  int view(const void* data, std::size_t size, int target = 0, int stride = 0) {
    while (data_.size() % 4) data_.push_back(0);
    Json view{{"buffer", 0}, {"byteOffset", data_.size()}, {"byteLength", size}};
    if (stride) view["byteStride"] = stride;
    if (target) view["target"] = target;
    const auto* first = static_cast<const std::uint8_t*>(data);
    data_.insert(data_.end(), first, first + size);
    return add("bufferViews", std::move(view));
  }

  int add(const char* key, Json value) {
    Json& all = json_[key];
    all.push_back(std::move(value));
    return static_cast<int>(all.size()) - 1;
  }

  template <class T>
  int accessor(const std::vector<T>& values, const char* type, int component, int target = 0,
               Json more = Json::object()) {
    more["bufferView"] = view(values.data(), values.size() * sizeof(T), target);
    more["componentType"] = component;
    more["count"] = values.size();
    more["type"] = type;
    return add("accessors", std::move(more));
  }

  int indices(const std::vector<std::uint32_t>& triangles, std::size_t vertices) {
    if (vertices > 65535) return accessor(triangles, "SCALAR", INT, INDICES);
    return accessor(std::vector<std::uint16_t>(triangles.begin(), triangles.end()), "SCALAR", SHORT, INDICES);
  }

  template <class F>
  auto each(const Mesh& mesh, F field) {
    std::vector<decltype(field(mesh.vertices[0]))> out;
    out.reserve(mesh.vertices.size());
    for (const Vertex& v : mesh.vertices) out.push_back(field(v));
    return out;
  }

  int normals(const Mesh& mesh) {
    if (!model_.small_vertices)
      return accessor(each(mesh, [](const Vertex& v) { return v.normal; }), "VEC3", FLOAT, VERTICES);
    need("KHR_mesh_quantization");
    const auto small = each(mesh, [](const Vertex& v) {
      return glm::i8vec4(glm::round(glm::vec4(v.normal, 0) * 127.0f));  // the fourth keeps the others aligned
    });
    Json record{{"bufferView", view(small.data(), small.size() * 4, VERTICES, 4)},
                {"componentType", SIGNED_BYTE},
                {"normalized", true},
                {"count", small.size()},
                {"type", "VEC3"}};
    return add("accessors", std::move(record));
  }

  int places(const Mesh& mesh) {
    const auto repeats = [](const Vertex& v) { return v.uv != glm::clamp(v.uv, 0.0f, 1.0f); };
    if (!model_.small_vertices || std::ranges::any_of(mesh.vertices, repeats))
      return accessor(each(mesh, [](const Vertex& v) { return v.uv; }), "VEC2", FLOAT, VERTICES);
    return accessor(each(mesh, [](const Vertex& v) { return glm::u16vec2(v.uv * 65535.0f + 0.5f); }), "VEC2",
                    SHORT, VERTICES, {{"normalized", true}});
  }

  Json surface(const Surface& s, bool skinned) {
    const Mesh& mesh = s.mesh;
    const Bounds box = bounds(mesh);
    const auto any = [&](auto field, const auto& plain) {
      return std::ranges::any_of(mesh.vertices, [&](const Vertex& v) { return v.*field != plain; });
    };
    Json parts;
    parts["POSITION"] = accessor(each(mesh, [](const Vertex& v) { return v.at; }), "VEC3", FLOAT, VERTICES,
                                 {{"min", list(box.low)}, {"max", list(box.high)}});
    if (any(&Vertex::normal, glm::vec3(0))) parts["NORMAL"] = normals(mesh);
    if (any(&Vertex::uv, glm::vec2(0))) parts["TEXCOORD_0"] = places(mesh);
    if (any(&Vertex::colour, glm::vec4(1)))
      parts["COLOR_0"] = accessor(
          each(mesh,
               [](const Vertex& v) { return glm::u8vec4(glm::clamp(v.colour, 0.0f, 1.0f) * 255.0f + 0.5f); }),
          "VEC4", BYTE, VERTICES, {{"normalized", true}});
    if (skinned) {
      parts["JOINTS_0"] =
          accessor(each(mesh, [](const Vertex& v) { return bones_of(v).joints; }), "VEC4", BYTE, VERTICES);
      parts["WEIGHTS_0"] = accessor(each(mesh, [](const Vertex& v) { return bones_of(v).weights; }), "VEC4",
                                    BYTE, VERTICES, {{"normalized", true}});
    }
    Json out{{"attributes", parts},
             {"indices", indices(mesh.triangles, mesh.vertices.size())},
             {"material", s.material}};
    for (const Detail& d : simpler(mesh, s.core))
      out["extras"]["details"].push_back(
          {{"indices", indices(d.triangles, mesh.vertices.size())}, {"error", d.error}});
    return out;
  }

  void node(std::size_t index) {
    const Node& n = model_.nodes[index];
    Json out{{"name", n.name}};
    if (n.at != glm::vec3(0)) out["translation"] = list(n.at);
    if (n.turn != glm::quat(1, 0, 0, 0)) out["rotation"] = list(n.turn);
    if (n.scale != glm::vec3(1)) out["scale"] = list(n.scale);
    if (!n.surfaces.empty()) {
      Json parts = Json::array();
      for (const Surface& s : n.surfaces) parts.push_back(surface(s, n.skin >= 0));
      out["mesh"] = add("meshes", {{"name", n.name}, {"primitives", parts}});
      if (n.skin >= 0) out["skin"] = n.skin;
      if (n.material >= 0) out["extras"]["material"] = n.material;
    }
    if (n.light) out["extensions"]["KHR_lights_punctual"]["light"] = light(*n.light);
    const int self = add("nodes", std::move(out));
    if (n.parent < 0)
      json_["scenes"][0]["nodes"].push_back(self);
    else
      json_["nodes"][static_cast<std::size_t>(n.parent)]["children"].push_back(self);
  }

  int light(const Light& l) {
    use("KHR_lights_punctual");
    static constexpr const char* KINDS[] = {"point", "spot", "directional"};
    Json out{
        {"type", KINDS[static_cast<int>(l.kind)]}, {"color", list(l.colour)}, {"intensity", l.intensity}};
    if (l.range > 0) out["range"] = l.range;
    if (l.kind == Light::Kind::spot) out["spot"] = {{"innerConeAngle", l.inner}, {"outerConeAngle", l.outer}};
    Json& all = json_["extensions"]["KHR_lights_punctual"]["lights"];
    all.push_back(std::move(out));
    return static_cast<int>(all.size()) - 1;
  }

  void use(const std::string& extension) { used_.insert(extension); }
  // Whoever doesn't know it can't read the model.
  void need(const std::string& extension) {
    use(extension);
    needed_.insert(extension);
  }

  void material(const Material& m) {
    Json surface{{"baseColorFactor", list(m.colour)},
                 {"metallicFactor", m.metallic},
                 {"roughnessFactor", m.roughness}};
    if (m.albedo >= 0) surface["baseColorTexture"] = {{"index", m.albedo}};
    if (m.orm >= 0) surface["metallicRoughnessTexture"] = {{"index", m.orm}};
    Json out{{"name", m.name}, {"pbrMetallicRoughness", surface}};
    if (m.normal >= 0) out["normalTexture"] = {{"index", m.normal}};
    if (m.glow_map >= 0) out["emissiveTexture"] = {{"index", m.glow_map}};
    const float strength = std::max({m.glow.x, m.glow.y, m.glow.z, 1.0f});
    if (m.glow != glm::vec3(0)) out["emissiveFactor"] = list(m.glow / strength);
    if (strength > 1) {
      use("KHR_materials_emissive_strength");
      out["extensions"]["KHR_materials_emissive_strength"]["emissiveStrength"] = strength;
    }
    if (m.alpha == Material::Alpha::mask) out["alphaMode"] = "MASK";
    if (m.alpha == Material::Alpha::blend) out["alphaMode"] = "BLEND";
    if (m.double_sided) out["doubleSided"] = true;
    if (m.unlit) {
      use("KHR_materials_unlit");
      out["extensions"]["KHR_materials_unlit"] = Json::object();
    }
    add("materials", std::move(out));
  }

  void image(const Image& i) {
    need("EXT_texture_webp");
    Json record{{"mimeType", "image/webp"}};
    if (i.file.empty()) {
      const Bytes file = webp(i);
      record["bufferView"] = view(file.data(), file.size());
    } else {
      record["uri"] = "/" + i.file;
    }
    const int source = add("images", std::move(record));
    add("textures", {{"extensions", {{"EXT_texture_webp", {{"source", source}}}}}});
  }

  void skin(const Skin& s) {
    std::vector<glm::mat4> inverse;
    for (const int joint : s.joints) {
      glm::mat4 bind = glm::inverse(global_of(model_, joint));
      // The format wants the last row exact.
      bind[0][3] = bind[1][3] = bind[2][3] = 0;
      bind[3][3] = 1;
      inverse.push_back(bind);
    }
    Json out{
        {"name", s.name}, {"joints", s.joints}, {"inverseBindMatrices", accessor(inverse, "MAT4", FLOAT)}};
    add("skins", std::move(out));
  }

  int times(std::size_t count, float rate) {
    const auto [found, is_new] = times_.try_emplace({count, rate}, 0);
    if (is_new) {
      std::vector<float> t;
      for (std::size_t i = 0; i < count; ++i) t.push_back(static_cast<float>(i) / rate);
      found->second = accessor(t, "SCALAR", FLOAT, 0, {{"min", {0}}, {"max", {t.back()}}});
    }
    return found->second;
  }

  void clip(const Clip& c) {
    Json samplers = Json::array(), channels = Json::array();
    const auto channel = [&](int node, const char* path, std::size_t count, int output) {
      channels.push_back({{"sampler", samplers.size()}, {"target", {{"node", node}, {"path", path}}}});
      samplers.push_back({{"input", times(count, c.rate)}, {"output", output}});
    };
    for (const Track& track : c.tracks) {
      if (!track.turns.empty()) {
        std::vector<glm::vec4> turns;
        for (const glm::quat& q : track.turns) turns.emplace_back(q.x, q.y, q.z, q.w);
        channel(track.node, "rotation", turns.size(), accessor(turns, "VEC4", FLOAT));
      }
      if (!track.places.empty())
        channel(track.node, "translation", track.places.size(), accessor(track.places, "VEC3", FLOAT));
    }
    Json out{{"name", c.name}, {"samplers", samplers}, {"channels", channels}};
    if (c.loop) out["extras"]["loop"] = true;  // the format has no word for it
    add("animations", std::move(out));
  }

  Bytes joined() {
    while (data_.size() % 4) data_.push_back(0);
    if (!data_.empty()) json_["buffers"] = {{{"byteLength", data_.size()}}};
    std::string text = json_.dump();
    while (text.size() % 4) text += ' ';
    Bytes out;
    const auto word = [&](std::size_t v) {
      for (int shift = 0; shift < 32; shift += 8) out.push_back(static_cast<std::uint8_t>(v >> shift));
    };
    word(0x46546C67), word(2);  // "glTF"
    word(12 + 8 + text.size() + (data_.empty() ? 0 : 8 + data_.size()));
    word(text.size()), word(0x4E4F534A);  // "JSON"
    out.insert(out.end(), text.begin(), text.end());
    if (data_.empty()) return out;
    word(data_.size()), word(0x004E4942);  // "BIN"
    out.insert(out.end(), data_.begin(), data_.end());
    return out;
  }

  const Model& model_;
  Json json_;
  Bytes data_;
  std::set<std::string> used_, needed_;
  std::map<std::pair<std::size_t, float>, int> times_;
};

}  // namespace

Bytes glb(const Model& model) {
  return Writer(model).run();
}

}  // namespace zrv::assets
