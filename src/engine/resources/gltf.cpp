/*
 * Turns the bytes of a binary glTF file into a tree of nodes with its movements, in small steps so
 * that a caller can spread the work. ModelReader takes the pictures first, then sets up a Builder,
 * which reads the meshes node by node; read_on() does one step and gives false when nothing is
 * left. model() then lets the Builder put nodes, skeletons, meshes and lights together and read
 * the clips. The Builder checks parents and skins first, and its recursion relies on that. A
 * damaged node, skin or mesh costs the whole model, an unusable movement track only itself.
 */
#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "base/log.h"
#include "engine/anim/skeleton.h"
#include "engine/resources/gltf_surfaces.h"
#include "engine/resources/model_reader.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

// A full matrix of 16 numbers wins over separate parts. It is stored column by column, as Mat4 is
// indexed: number 13 goes to m[3][1], the y of the translation. Without it, each part that is
// missing falls back to no shift, no turn or a scale of 1.
Transform place_of(const Json& node) {
  const Json& matrix = field(node, "matrix");
  if (matrix.is_array() && matrix.size() == 16) {
    Mat4 m(1.0f);
    for (std::size_t i = 0; i < 16; ++i)
      m[static_cast<int>(i / 4)][static_cast<int>(i % 4)] =
          static_cast<float>(read_real(matrix[i], -1e9, 1e9).value_or(0));
    return Transform(m);
  }
  return {Vec3f(vector_in(node, "translation", Vec4f(0.0f))),
          rotation_of(vector_in(node, "rotation", {0, 0, 0, 1})),
          Vec3f(vector_in(node, "scale", Vec4f(1.0f)))};
}

// Builds our nodes from the file's. Joints turn into the bones of the node above the topmost one.
class Builder {
 public:
  // The order of the fields matters here: sound_ is declared after count_, parents_, joints_ and
  // skins_, so these exist when the two readers fill them. read_skins() needs the size of parents_
  // and runs only when the nodes form trees.
  Builder(const GltfData& data, const std::vector<TexturePtr>& images)
      : data_(data),
        materials_(read_materials(data, images)),
        count_(static_cast<int>(data_.count("nodes"))),
        sound_(read_parents() && read_skins()) {}

  // Reads a bit of the next mesh, which `build` finds there. False when nothing is left.
  bool read_mesh_ahead() {
    // ahead_ moves on only when the mesh of its node is finished, so the next call continues with
    // the same reader. Nodes without a mesh are passed within one call.
    while (sound_ && ahead_ < count_) {
      if (mesh_of(ahead_) >= 0) {
        if (!reading_) reading_.emplace(mesh_reader(ahead_));
        if (reading_->read_on()) return true;
        // A damaged mesh is stored as null too. add_mesh() then finds the entry and fails, and
        // does not read the mesh a second time.
        meshes_[ahead_] = reading_->mesh();
        reading_.reset();
      }
      ++ahead_;
    }
    return false;
  }

  ModelPtr build() {
    if (!sound_) return nullptr;
    auto root = std::make_unique<Node3D>("Model");
    // Starts at the nodes without a parent; add_node() goes down from there. One failure drops the
    // whole tree built so far.
    for (int i = 0; i < count_; ++i)
      if (parent_of(i) < 0 && !add_node(*root, i)) return nullptr;
    std::vector<ClipPtr> clips;
    for (std::size_t i = 0; i < data_.count("animations"); ++i)
      clips.push_back(read_clip(data_.item("animations", static_cast<std::int64_t>(i))));
    // Waits until all nodes stand, as a mesh may come before its skeleton in the file.
    hang_on_skeletons(*root);
    return std::make_shared<ModelFile>(std::move(root), std::move(clips));
  }

 private:
  const Json& node(int index) const { return data_.item("nodes", index); }
  int parent_of(int index) const { return parents_[static_cast<std::size_t>(index)]; }
  // An entry that is no usable number becomes -1 and keeps its place, so that read_parents() sees
  // it and refuses the file. Later callers therefore get valid indices only.
  std::vector<int> children_of(int index) const {
    std::vector<int> out;
    for (const Json& child : field(node(index), "children"))
      out.push_back(static_cast<int>(read_whole(child, 0, 1 << 20).value_or(-1)));
    return out;
  }

  // Reads which node hangs on which. False unless they form trees.
  bool read_parents() {
    parents_.assign(static_cast<std::size_t>(count_), -1);
    for (int i = 0; i < count_; ++i)
      for (const int child : children_of(i)) {
        // A child that already has a parent is refused, also when the same list names it twice.
        if (child < 0 || child >= count_ || parent_of(child) >= 0) return false;
        parents_[static_cast<std::size_t>(child)] = i;
      }
    // Walks up from each node to find circles. With two nodes that are each other's parent, the
    // walk from node 0 goes 0, 1, 0, and the third step exceeds the count of 2. Without this test
    // the recursion over children and the walks up in address() might not end.
    for (int i = 0; i < count_; ++i) {
      int steps = 0;
      for (int at = i; at >= 0; at = parent_of(at))
        if (++steps > count_) return false;
    }
    return true;
  }

  // Fills skins_ in the file's order, so that a node's skin number can be used as an index. That
  // is why a bad skin ends the reading and is not skipped. joints_ gathers the joints of all skins
  // together.
  bool read_skins() {
    for (std::size_t i = 0; i < data_.count("skins"); ++i) {
      const Json& record = data_.item("skins", static_cast<std::int64_t>(i));
      const std::vector<Mat4> binds = data_.matrices(index_in(record, "inverseBindMatrices"));
      auto skin = std::make_shared<Skin>();
      for (const Json& joint : field(record, "joints")) {
        const int index =
            static_cast<int>(read_whole(joint, 0, static_cast<int>(parents_.size()) - 1).value_or(-1));
        // A skin holds at most 64 bones; the 65th joint fails the file.
        if (index < 0 || skin->bones.size() >= 64) return false;
        joints_.insert(index);
        const std::size_t place = skin->bones.size();
        skin->bones.push_back(text_in(node(index), "name"));
        // Joints beyond the end of the bind matrices get a default transform, also when the file
        // has no such list.
        skin->to_bone.push_back(place < binds.size() ? Transform(binds[place]) : Transform());
      }
      // hang_on_skeletons() looks at bones[0] without asking, so no skin may be empty.
      if (skin->bones.empty()) return false;
      skins_.push_back(skin);
    }
    // A file with movements and nothing to see: each top node is the skeleton, all below are its bones.
    if (skins_.empty() && data_.count("meshes") == 0 && data_.count("animations") > 0)
      for (std::size_t i = 0; i < parents_.size(); ++i)
        if (parents_[i] >= 0) joints_.insert(static_cast<int>(i));
    return true;
  }

  bool is_joint(int index) const { return joints_.contains(index); }

  // Adds a joint before the joints below it, because each of them needs the number that add()
  // returned for its parent. Children that are no joints are left to add_held().
  void add_bones(Bones& bones, int joint, int parent) {
    const int own = bones.add(text_in(node(joint), "name"), parent, BonePose(place_of(node(joint))));
    for (const int child : children_of(joint))
      if (is_joint(child)) add_bones(bones, child, own);
  }

  // What hangs on a joint without being one follows it in a socket.
  bool add_held(Node& skeleton, int joint) {
    // Goes down through the joints of the skeleton. Each held child gets a socket of its own,
    // named after the joint and placed directly below the skeleton, however deep the joint lies.
    for (const int child : children_of(joint)) {
      if (is_joint(child)) {
        if (!add_held(skeleton, child)) return false;
      } else if (!add_node(skeleton.add<Socket>(text_in(node(joint), "name")), child)) {
        return false;
      }
    }
    return true;
  }

  // Makes the node for one record and then those below it. The order of the cases decides: being a
  // joint comes first, then having joints as children, then a mesh, then a light; what remains
  // becomes a plain node.
  bool add_node(Node& parent, int index) {
    const Json& record = node(index);
    const std::string name = text_in(record, "name");
    std::vector<int> below = children_of(index), joints;
    std::ranges::copy_if(below, std::back_inserter(joints), [this](int child) { return is_joint(child); });
    Node3D* made = nullptr;
    // Returns without setting a transform: the joint's own place is already in its bone's pose,
    // and applying it to the skeleton as well would count it twice.
    if (is_joint(index)) {  // one at the top of the file
      return add_skeleton(parent, "Skeleton", {index}) != nullptr;
    } else if (!joints.empty()) {
      made = add_skeleton(parent, name, joints);
    } else if (mesh_of(index) >= 0) {
      made = add_mesh(parent, name, index);
    } else if (const Json& light = field(field(record, "extensions"), "KHR_lights_punctual");
               !light.is_null()) {
      made = &add_light(parent, name, index_in(light, "light"));
    } else {
      made = &parent.add<Node3D>(name);
    }
    if (!made) return false;
    made->transform = place_of(record);
    // Joints are passed over, since add_skeleton() has already made bones of them and placed what
    // they hold.
    return std::ranges::all_of(below, [&](int child) { return is_joint(child) || add_node(*made, child); });
  }

  Skeleton* add_skeleton(Node& parent, const std::string& name, const std::vector<int>& top_joints) {
    auto bones = std::make_shared<Bones>();
    // All bones are in place before the skeleton is made from them. The top joints have no parent
    // bone, hence -1; several of them can share one skeleton.
    for (const int joint : top_joints) add_bones(*bones, joint, -1);
    auto& skeleton = parent.add<Skeleton>(name, bones);
    const bool whole = std::ranges::all_of(top_joints, [&](int joint) { return add_held(skeleton, joint); });
    return whole ? &skeleton : nullptr;
  }

  std::int64_t mesh_of(int index) const { return index_in(node(index), "mesh"); }

  // The skin belongs to the node and not to the mesh record, so two nodes with the same mesh get a
  // reader each. A skin number outside the list means no skin.
  MeshReader mesh_reader(int index) const {
    const auto skin = index_in(node(index), "skin");
    return {data_, mesh_of(index), materials_,
            skin >= 0 && skin < static_cast<std::int64_t>(skins_.size())
                ? skins_[static_cast<std::size_t>(skin)]
                : nullptr};
  }

  // Makes the mesh; null when it is damaged.
  MeshPtr make_mesh(int index) const {
    // Needed when the model is built before reading ahead has reached this node; the whole mesh is
    // then read at once.
    MeshReader reader = mesh_reader(index);
    while (reader.read_on()) {
    }
    return reader.mesh();
  }

  MeshNode* add_mesh(Node& parent, const std::string& name, int index) {
    const auto read = meshes_.find(index);
    MeshPtr mesh = read != meshes_.end() ? read->second : make_mesh(index);
    if (!mesh) return nullptr;
    auto& made = parent.add<MeshNode>(name, std::move(mesh));
    made.tags.set("from_model");
    // A material named in the node's extras is set on the node, and the surfaces of the mesh keep
    // their own.
    const auto worn = index_in(field(node(index), "extras"), "material");
    if (worn >= 0 && worn < static_cast<std::int64_t>(materials_.size()))
      made.material = materials_[static_cast<std::size_t>(worn)];
    return &made;
  }

  // A skinned mesh has no place of its own: it stands where its skeleton stands.
  void hang_on_skeletons(const Node& root) {
    // A skeleton fits when it has a bone with the name of the skin's first one. The search does
    // not stop at a match, so with several fitting skeletons the last one gets the mesh.
    for (MeshNode* mesh : root.all<MeshNode>())
      if (mesh->mesh->skin)
        for (Skeleton* skeleton : root.all<Skeleton>())
          if (skeleton->bone(mesh->mesh->skin->bones[0]) >= 0) {
            mesh->move_to(*skeleton);
            mesh->transform = {};
          }
  }

  // A wrong light number reads from an empty record and still gives a light: white, shining to all
  // sides, energy 1, range 10. The file's cone angle is in radians; its default 0.785 becomes
  // about 45 degrees.
  Light& add_light(Node& parent, const std::string& name, std::int64_t index) {
    const Json& lights = field(field(field(data_.json(), "extensions"), "KHR_lights_punctual"), "lights");
    static const Json NONE;
    const Json& record = lights.is_array() && index >= 0 && index < static_cast<std::int64_t>(lights.size())
                             ? lights[static_cast<std::size_t>(index)]
                             : NONE;
    const std::string type = text_in(record, "type");
    Light& light = parent.add<Light>(name, type == "directional" ? Light::Kind::sun
                                           : type == "spot"      ? Light::Kind::spot
                                                                 : Light::Kind::omni);
    light.color = to_screen(vector_in(record, "color", Vec4f(1.0f)));
    light.energy = real_in(record, "intensity", 1.0f);
    light.range = real_in(record, "range", 10.0f);
    light.angle = glm::degrees(real_in(field(record, "spot"), "outerConeAngle", 0.785f));
    light.shadows = light.kind == Light::Kind::sun;
    return light;
  }

  // The way from the root to a node, or to the skeleton and the bone in it.
  void address(int index, Clip::Track& track) const {
    // Collects names from the node upwards and joins them in reverse. If "Hips" and "Arm" below it
    // are joints under the node "Hero", the track for "Arm" gets the bone "Arm" and the node
    // "Hero". The name of the root made in build() is not part of the way.
    std::vector<std::string> way;
    if (is_joint(index)) {
      track.bone = text_in(node(index), "name");
      while (index >= 0 && is_joint(index)) index = parent_of(index);
      // Joints up to the top of the file have no node above them; this must stay the name that
      // add_node() gives to such a skeleton.
      if (index < 0) way.emplace_back("Skeleton");
    }
    for (; index >= 0; index = parent_of(index)) way.push_back(text_in(node(index), "name"));
    for (auto name = way.rbegin(); name != way.rend(); ++name)
      track.node += (track.node.empty() ? "" : "/") + *name;
  }

  ClipPtr read_clip(const Json& record) const {
    auto clip = std::make_shared<Clip>();
    clip->name = text_in(record, "name");
    clip->loop = field(field(record, "extras"), "loop") == true;
    const Json& samplers = field(record, "samplers");
    for (const Json& channel : field(record, "channels")) {
      const Json& target = field(channel, "target");
      const auto sampler = index_in(channel, "sampler");
      const auto moved = index_in(target, "node");
      const std::string kind = text_in(target, "path");
      // Channels that point outside the samplers or nodes are left out, as are those for shape
      // weights. A path other than translation or scale is taken as a rotation below.
      if (sampler < 0 || sampler >= static_cast<std::int64_t>(samplers.size()) || moved < 0 ||
          moved >= static_cast<std::int64_t>(parents_.size()) || kind == "weights")
        continue;
      Clip::Track track;
      address(static_cast<int>(moved), track);
      track.kind = kind == "translation" ? Clip::Track::Kind::position
                   : kind == "scale"     ? Clip::Track::Kind::scale
                                         : Clip::Track::Kind::rotation;
      const Json& source = samplers[static_cast<std::size_t>(sampler)];
      track.keys = data_.numbers(index_in(source, "output"));
      for (const Vec4f& time : data_.numbers(index_in(source, "input"))) track.times.push_back(time.x);
      // Needs exactly one key for each time. Cubic spline samplers store three values per time, so
      // their tracks are dropped here. After this test times.back() exists and is the latest time,
      // which the clip's length relies on.
      if (track.keys.empty() || track.keys.size() != track.times.size() ||
          !std::ranges::is_sorted(track.times))
        continue;
      clip->length = std::max(clip->length, track.times.back());
      clip->tracks.push_back(std::move(track));
    }
    return clip;
  }

  const GltfData& data_;
  std::vector<MaterialPtr> materials_;
  const int count_;  // of nodes
  // By node; -1 for those at the top.
  std::vector<int> parents_;
  std::set<int> joints_;
  std::vector<std::shared_ptr<Skin>> skins_;
  const bool sound_;  // so far; reads the three above
  int ahead_ = 0;
  std::optional<MeshReader> reading_;
  std::map<int, MeshPtr> meshes_;  // by node
};

}  // namespace

// What one reading needs, from the bytes to the builder. The order of the fields is the order of
// dependence: data points into file, and picture and builder refer to data, so they are made later
// and destroyed earlier. Neither file nor data may be replaced or moved while the others live.
struct ModelReader::Work {
  Work(std::string content, KnownPictures& known, const Resources* others)
      : file(std::move(content)), data(GltfData::open(file)), pictures(known), files(others) {}

  const std::string file;
  const std::optional<GltfData> data;
  KnownPictures& pictures;
  const Resources* const files;
  std::vector<TexturePtr> images;
  std::optional<PictureReader> picture;
  std::optional<Builder> builder;
};

ModelReader::ModelReader(std::string file, std::string name, KnownPictures& pictures, const Resources* files)
    : name_(std::move(name)), work_(std::make_unique<Work>(std::move(file), pictures, files)) {}
ModelReader::~ModelReader() = default;

// Does one step: a bit of a picture, setting up the builder, or a bit of a mesh. A file that could
// not be opened has no steps, and model() then reports it.
bool ModelReader::read_on() {
  Work& work = *work_;
  if (!work.data) return false;
  if (work.builder) return work.builder->read_mesh_ahead();
  if (work.images.size() < work.data->count("images")) {
    if (!work.picture)
      work.picture.emplace(*work.data, static_cast<std::int64_t>(work.images.size()), work.pictures,
                           work.files);
    if (work.picture->read_on()) return true;
    // The number of finished images is also the index of the next one, so whatever the reader
    // gives is stored, to keep images[i] the image i of the file.
    work.images.push_back(work.picture->texture());
    work.picture.reset();
  } else {
    // Comes after the last picture, because the builder makes its materials from the textures at
    // once. Damage in the nodes shows on the next call, which gives false.
    work.builder.emplace(*work.data, work.images);
  }
  return true;
}

// Gives null and logs when the reading never got as far as the builder. Meshes not yet read ahead
// are read here, so calling it early costs time but no content.
ModelPtr ModelReader::model() {
  ModelPtr model = work_->builder ? work_->builder->build() : nullptr;
  if (!model) log_error("damaged model: " + name_);
  return model;
}

ModelPtr read_model(std::string_view file, std::string_view name, KnownPictures& pictures) {
  ModelReader reader(std::string(file), std::string(name), pictures);
  while (reader.read_on()) {
  }
  return reader.model();
}

}  // namespace zrv
