/*
 * Splits a binary glTF file into its JSON and its binary chunk and gives typed access to both.
 * Numbers are reached in three stages: view() cuts a range out of the binary chunk, array() checks
 * an accessor against that range, and number() reads single values without further tests. The
 * public readers go through array() first and give an empty list when it refuses. The bytes are
 * not copied, so the file must outlive the GltfData. The free functions at the end read fields of
 * a record and put a default where a value is missing or unusable.
 */
#include "engine/resources/gltf_data.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace zrv {
namespace {

constexpr std::uint32_t MAGIC = 0x46546C67, JSON_CHUNK = 0x4E4F534A, BINARY_CHUNK = 0x004E4942;
constexpr std::int64_t MOST_ELEMENTS = 50'000'000;
// Given by reference when a record is missing, so callers can go on looking up fields in it
// without a test.
const Json NOTHING;

// Copies the bytes, since a value in the file may lie at an address that is not aligned for its
// type.
template <class T>
T load(const std::uint8_t* from) {
  T value;
  std::memcpy(&value, from, sizeof(T));
  return value;
}

// Bytes of one number by glTF component type. An unknown type gives 0, which makes array() refuse
// the accessor.
std::size_t size_of(int type) {
  switch (type) {
    case 5120:
    case 5121:
      return 1;
    case 5122:
    case 5123:
      return 2;
    case 5125:
    case 5126:
      return 4;
    default:
      return 0;
  }
}

// Numbers in one element. Other types, such as MAT3, give 0 and are refused by array() as well.
std::size_t parts_of(const std::string& type) {
  constexpr std::array<std::pair<std::string_view, std::size_t>, 5> KNOWN{
      {{"SCALAR", 1}, {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}}};
  for (const auto& [name, parts] : KNOWN)
    if (name == type) return parts;
  return 0;
}

}  // namespace

std::optional<GltfData> GltfData::open(std::string_view file) {
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(file.data());
  // The least length of 20 is the file header of 12 bytes and one chunk header of 8.
  if (file.size() < 20 || load<std::uint32_t>(bytes) != MAGIC || load<std::uint32_t>(bytes + 4) != 2)
    return std::nullopt;
  GltfData data;
  bool has_json = false;
  for (std::size_t at = 12; at + 8 <= file.size();) {
    const std::size_t size = load<std::uint32_t>(bytes + at);
    const auto kind = load<std::uint32_t>(bytes + at + 4);
    at += 8;
    // Compared with what is left and not added to the position, so a huge size cannot wrap around.
    // With 100 bytes and the chunk's content at 20, a size of 80 passes and 81 fails.
    if (size > file.size() - at) return std::nullopt;
    if (kind == JSON_CHUNK) {
      auto json = parse_json(file.substr(at, size), 64);
      if (!json) return std::nullopt;
      data.json_ = std::move(*json);
      has_json = true;
    } else if (kind == BINARY_CHUNK) {
      data.binary_ = {bytes + at, size};
    }
    // Chunks of other kinds are stepped over. Without a JSON chunk the file is refused; without a
    // binary one it opens, and its views are empty.
    at += size;
  }
  if (!has_json) return std::nullopt;
  return data;
}

// Takes indices straight from index_in(): the -1 for a missing one gives the null record.
const Json& GltfData::item(std::string_view list, std::int64_t index) const {
  const Json& all = field(json_, list);
  if (!all.is_array() || index < 0 || static_cast<std::size_t>(index) >= all.size()) return NOTHING;
  return all[static_cast<std::size_t>(index)];
}

std::size_t GltfData::count(std::string_view list) const {
  const Json& all = field(json_, list);
  return all.is_array() ? all.size() : 0;
}

std::span<const std::uint8_t> GltfData::view(std::int64_t buffer_view) const {
  const Json& record = item("bufferViews", buffer_view);
  const auto from = index_in(record, "byteOffset", 0), size = index_in(record, "byteLength");
  const auto whole = static_cast<std::int64_t>(binary_.size());
  // A missing length reads as -1 and fails here. As from is at most whole by then, the subtraction
  // cannot go below zero.
  if (from < 0 || size < 0 || from > whole || size > whole - from) return {};
  return binary_.subspan(static_cast<std::size_t>(from), static_cast<std::size_t>(size));
}

std::optional<GltfData::Array> GltfData::array(std::int64_t accessor) const {
  const Json& record = item("accessors", accessor);
  Array found;
  found.type = static_cast<int>(index_in(record, "componentType", 0));
  found.part_size = size_of(found.type);
  found.parts = parts_of(text_in(record, "type"));
  found.normalized = field(record, "normalized") == true;
  const std::int64_t count = index_in(record, "count"), from = index_in(record, "byteOffset", 0);
  const std::int64_t view_index = index_in(record, "bufferView");
  const auto bytes = view(view_index);
  const std::size_t size = found.part_size * found.parts;
  if (size == 0 || count <= 0 || from < 0 || count > MOST_ELEMENTS) return std::nullopt;
  // Without a stride the elements lie close together. A stride smaller than an element is refused,
  // and so is one written as 0.
  const std::int64_t stride =
      index_in(item("bufferViews", view_index), "byteStride", static_cast<std::int64_t>(size));
  if (stride < static_cast<std::int64_t>(size) || stride > 4096) return std::nullopt;
  found.count = static_cast<std::size_t>(count);
  found.stride = static_cast<std::size_t>(stride);
  // Counted in 64 bits also where addresses have 32.
  const std::int64_t needed = from + (count - 1) * stride + static_cast<std::int64_t>(size);
  // The last element needs no padding after it: 3 elements of 12 bytes with a stride of 16 take 2
  // * 16 + 12 = 44 bytes. An accessor without a valid view has 0 bytes and fails here too.
  if (needed > static_cast<std::int64_t>(bytes.size())) return std::nullopt;
  found.bytes = bytes.subspan(static_cast<std::size_t>(from));
  return found;
}

// Needs an element below count and a part below parts; array() has checked that those lie within
// the bytes. Normalised signed numbers have one value too many below zero: -128 / 127 would be
// about -1.008 and is held at -1.
double GltfData::Array::number(std::size_t element, std::size_t part) const {
  const std::uint8_t* at = bytes.data() + element * stride + part * part_size;
  const auto scaled = [this](double value, double most) {
    return normalized ? std::max(value / most, -1.0) : value;
  };
  switch (type) {
    case 5120:
      return scaled(load<std::int8_t>(at), 127.0);
    case 5121:
      return scaled(*at, 255.0);
    case 5122:
      return scaled(load<std::int16_t>(at), 32767.0);
    case 5123:
      return scaled(load<std::uint16_t>(at), 65535.0);
    case 5125:
      return load<std::uint32_t>(at);
    default:
      return load<float>(at);
  }
}

std::vector<Vec4f> GltfData::numbers(std::int64_t accessor) const {
  std::vector<Vec4f> out;
  const auto source = array(accessor);
  // A matrix has more parts than a Vec4f can hold. Shorter elements fill from x on and leave the
  // rest 0, so a scalar is found in x.
  if (!source || source->parts > 4) return out;
  out.resize(source->count, Vec4f(0.0f));
  for (std::size_t i = 0; i < source->count; ++i)
    for (std::size_t part = 0; part < source->parts; ++part)
      out[i][static_cast<int>(part)] = static_cast<float>(source->number(i, part));
  return out;
}

std::vector<std::uint32_t> GltfData::whole_numbers(std::int64_t accessor) const {
  std::vector<std::uint32_t> out;
  const auto source = array(accessor);
  // Floats are refused, as they are no indices. The way through double loses nothing, since it
  // holds each 32-bit whole number exactly.
  if (!source || source->parts != 1 || source->type == 5126) return out;
  out.reserve(source->count);
  for (std::size_t i = 0; i < source->count; ++i)
    out.push_back(static_cast<std::uint32_t>(source->number(i, 0)));
  return out;
}

std::vector<Mat4> GltfData::matrices(std::int64_t accessor) const {
  std::vector<Mat4> out;
  const auto source = array(accessor);
  if (!source || source->parts != 16) return out;
  out.resize(source->count);
  // The numbers come column by column: number 12 goes to out[i][3][0], the x of the translation.
  for (std::size_t i = 0; i < source->count; ++i)
    for (std::size_t part = 0; part < 16; ++part)
      out[i][static_cast<int>(part / 4)][static_cast<int>(part % 4)] =
          static_cast<float>(source->number(i, part));
  return out;
}

std::int64_t index_in(const Json& record, std::string_view key, std::int64_t otherwise) {
  return read_whole(field(record, key), 0, INT64_C(1) << 40).value_or(otherwise);
}

float real_in(const Json& record, std::string_view key, float otherwise) {
  return static_cast<float>(read_real(field(record, key), -1e9, 1e9).value_or(otherwise));
}

// An unusable entry keeps the default of its own place, and entries after the fourth are ignored.
// The list [1, 0.5, 0] with the default (0, 0, 0, 1) gives (1, 0.5, 0, 1).
Vec4f vector_in(const Json& record, std::string_view key, const Vec4f& otherwise) {
  const Json& list = field(record, key);
  Vec4f out = otherwise;
  if (!list.is_array()) return out;
  for (std::size_t i = 0; i < std::min<std::size_t>(list.size(), 4); ++i)
    out[static_cast<int>(i)] =
        static_cast<float>(read_real(list[i], -1e9, 1e9).value_or(out[static_cast<int>(i)]));
  return out;
}

std::string text_in(const Json& record, std::string_view key) {
  return read_text(field(record, key), 0, 256).value_or("");
}

}  // namespace zrv
