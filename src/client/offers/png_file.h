// PNG files of the plainest kind, made and checked piece by piece, so that no frame has to wait for a large
// one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace zrv {

// Eight bits for each of red, green and blue. Nothing tells of whoever made it.
class PngWriter {
 public:
  PngWriter(int width, int height);
  ~PngWriter();
  PngWriter(const PngWriter&) = delete;
  PngWriter& operator=(const PngWriter&) = delete;

  // The next rows, whole ones.
  void add_rows(std::span<const std::uint8_t> pixels);
  // The file, once all rows are there.
  std::string finish();

 private:
  struct Packer;

  void pack(std::span<const std::uint8_t> bytes, bool last);

  const std::size_t row_bytes_;
  std::string header_;
  std::string packed_;
  std::unique_ptr<Packer> packer_;
};

// Whether a file is one sound picture of this size, in plain RGB or RGBA, with nothing hidden in it or behind
// it: no text, no place, no second picture.
class PngCheck {
 public:
  // The file outlives the check.
  PngCheck(std::string_view file, int width, int height);
  ~PngCheck();
  PngCheck(const PngCheck&) = delete;
  PngCheck& operator=(const PngCheck&) = delete;

  // Looks at the next piece. Nothing while there is more to see.
  std::optional<bool> step();

 private:
  struct Unpacker;

  bool read_header(int width, int height);
  bool read_chunks();
  bool unpack_some();

  const std::string_view file_;
  std::size_t row_bytes_ = 0;  // unpacked, with the byte that tells the row's filter
  std::size_t expected_ = 0;   // bytes still to be unpacked
  std::vector<std::string_view> data_;
  std::unique_ptr<Unpacker> unpacker_;  // null: damaged
};

}  // namespace zrv
