// The plain data below a glTF file: records and number arrays, checked so that nothing reads outside the
// file.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "engine/math.h"

namespace zrv {

class GltfData {
 public:
  // Opens a file; nothing when it is no glTF 2.0 binary.
  static std::optional<GltfData> open(std::string_view file);

  const Json& json() const { return json_; }
  // The record at `index` of a top list ("nodes"); null when there is none.
  const Json& item(std::string_view list, std::int64_t index) const;
  std::size_t count(std::string_view list) const;

  // All elements of an accessor, up to four numbers each, normalised where the file says so. Empty when
  // damaged.
  std::vector<Vec4f> numbers(std::int64_t accessor) const;
  std::vector<std::uint32_t> whole_numbers(std::int64_t accessor) const;
  std::vector<Mat4> matrices(std::int64_t accessor) const;
  std::span<const std::uint8_t> view(std::int64_t buffer_view) const;

 private:
  struct Array {
    std::span<const std::uint8_t> bytes;
    std::size_t count = 0, stride = 0, parts = 0, part_size = 0;
    int type = 0;
    bool normalized = false;
    double number(std::size_t element, std::size_t part) const;
  };
  std::optional<Array> array(std::int64_t accessor) const;

  Json json_;
  std::span<const std::uint8_t> binary_;
};

// A whole number of a record, or `otherwise`.
std::int64_t index_in(const Json& record, std::string_view key, std::int64_t otherwise = -1);
float real_in(const Json& record, std::string_view key, float otherwise);
// As many numbers as are there, the rest from `otherwise`.
Vec4f vector_in(const Json& record, std::string_view key, const Vec4f& otherwise);
std::string text_in(const Json& record, std::string_view key);

}  // namespace zrv
