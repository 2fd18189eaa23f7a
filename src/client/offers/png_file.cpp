/*
 * Makes PNG files from rows of RGB pixels and checks finished ones, both through zlib streams that
 * keep their state between calls. The writer packs rows as they come and wraps the result in
 * chunks only at the end. The checker compares the header and walks the chunks in its constructor,
 * and creates the unpacker only if both pass. Each step then unpacks one piece at most and counts
 * down the bytes that the picture's size demands.
 */
#include "client/offers/png_file.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <array>

namespace zrv {
namespace {

constexpr std::string_view MAGIC("\x89PNG\r\n\x1a\n", 8);
constexpr std::size_t FRAME = 12;  // length, type and checksum of a chunk
constexpr std::size_t MAX_CHUNKS = 128;
constexpr std::size_t HEADER = 13;
// A picture of 1000 by 1000 in RGB unpacks to 3001000 bytes, which takes 6 steps.
constexpr std::size_t PIECE = std::size_t{512} << 10;  // unpacked at a time

const Bytef* bytes_of(std::string_view text) {
  return reinterpret_cast<const Bytef*>(text.data());
}

std::uint32_t checksum(std::string_view type_and_data) {
  return static_cast<std::uint32_t>(
      crc32(0, bytes_of(type_and_data), static_cast<uInt>(type_and_data.size())));
}

// Highest byte first: 0, 0, 1, 44 gives 300. Without the cast, a byte above 127 could be negative
// and would set all the higher bits.
std::uint32_t number_at(std::string_view file, std::size_t at) {
  std::uint32_t number = 0;
  for (const char c : file.substr(at, 4)) number = number << 8 | static_cast<unsigned char>(c);
  return number;
}

void add_number(std::string& out, std::uint32_t number) {
  for (const int shift : {24, 16, 8, 0}) out += static_cast<char>(number >> shift & 255u);
}

void add_chunk(std::string& out, std::string_view type, std::string_view data) {
  add_number(out, static_cast<std::uint32_t>(data.size()));
  // The length counts the data alone, but the checksum covers type and data, so the start is taken
  // after the length.
  const std::size_t start = out.size();
  out.append(type).append(data);
  add_number(out, checksum(std::string_view(out).substr(start)));
}

}  // namespace

// --- Writing

struct PngWriter::Packer : z_stream {
  // The zeroed base makes zlib use its own allocator. Its state points back at this stream, so a
  // Packer must never move.
  Packer() : z_stream{} { deflateInit(this, Z_BEST_SPEED + 2); }
  ~Packer() { deflateEnd(this); }
};

PngWriter::PngWriter(int width, int height)
    : row_bytes_(static_cast<std::size_t>(width) * 3), packer_(std::make_unique<Packer>()) {
  add_number(header_, static_cast<std::uint32_t>(width));
  add_number(header_, static_cast<std::uint32_t>(height));
  header_ += {8, 2, 0, 0, 0};  // bits, RGB, and the only ways to pack, filter and order
}

PngWriter::~PngWriter() = default;

void PngWriter::pack(std::span<const std::uint8_t> bytes, bool last) {
  std::array<char, 16384> out;
  packer_->next_in = bytes.data();
  packer_->avail_in = static_cast<uInt>(bytes.size());
  // A full buffer may mean that more is waiting. Once there is space left, all input has been
  // taken and, with Z_FINISH, the stream is complete.
  do {
    packer_->next_out = reinterpret_cast<Bytef*>(out.data());
    packer_->avail_out = out.size();
    deflate(packer_.get(), last ? Z_FINISH : Z_NO_FLUSH);
    packed_.append(out.data(), out.size() - packer_->avail_out);
  } while (packer_->avail_out == 0);
}

void PngWriter::add_rows(std::span<const std::uint8_t> pixels) {
  constexpr std::array<std::uint8_t, 1> UNFILTERED{0};
  // A row of 100 pixels goes in as 301 bytes: the filter's 0, then 300 of colour. A part of a row
  // would make subspan reach past the end.
  for (std::size_t at = 0; at < pixels.size(); at += row_bytes_) {
    pack(UNFILTERED, false);
    pack(pixels.subspan(at, row_bytes_), false);
  }
}

std::string PngWriter::finish() {
  pack({}, true);
  std::string file(MAGIC);
  add_chunk(file, "IHDR", header_);
  add_chunk(file, "IDAT", packed_);
  add_chunk(file, "IEND", "");
  return file;
}

// --- Checking

struct PngCheck::Unpacker : z_stream {
  Unpacker() : z_stream{} { inflateInit(this); }
  ~Unpacker() { inflateEnd(this); }
  std::string piece = std::string(PIECE, '\0');
  std::size_t next = 0;  // of the parts
  // Place in the current row of the next byte to be unpacked; rows run on across pieces.
  std::size_t column = 0;
  bool ended = false;
};

PngCheck::PngCheck(std::string_view file, int width, int height) : file_(file) {
  if (read_header(width, height) && read_chunks()) unpacker_ = std::make_unique<Unpacker>();
}

PngCheck::~PngCheck() = default;

bool PngCheck::read_header(int width, int height) {
  const std::size_t at = MAGIC.size() + 8;
  if (file_.size() < at + HEADER || !file_.starts_with(MAGIC) || number_at(file_, MAGIC.size()) != HEADER ||
      file_.substr(MAGIC.size() + 4, 4) != "IHDR")
    return false;
  std::string expected;
  add_number(expected, static_cast<std::uint32_t>(width));
  add_number(expected, static_cast<std::uint32_t>(height));
  // Taken from the file into the expected bytes, so that one comparison covers the rest; the
  // colour type itself is tested at the end.
  const char colours = file_[at + 9];
  expected += {8, colours, 0, 0, 0};
  row_bytes_ = 1 + static_cast<std::size_t>(width) * (colours == 2 ? 3 : 4);
  expected_ = row_bytes_ * static_cast<std::size_t>(height);
  return (colours == 2 || colours == 6) && file_.substr(at, HEADER) == expected;
}

bool PngCheck::read_chunks() {
  std::size_t at = MAGIC.size();
  for (std::size_t count = 0; count < MAX_CHUNKS && file_.size() - at >= FRAME; ++count) {
    const std::size_t length = number_at(file_, at);
    // Subtracting can't wrap here, as the loop has made sure of FRAME bytes, while adding to a
    // huge length could.
    if (length > file_.size() - at - FRAME) return false;
    const std::string_view type = file_.substr(at + 4, 4), data = file_.substr(at + 8, length);
    if (checksum(file_.substr(at + 4, length + 4)) != number_at(file_, at + 8 + length)) return false;
    const bool known = type == "IDAT" || type == "IEND" || (type == "IHDR" && count == 0) ||
                       (type == "sRGB" && length == 1 && static_cast<unsigned char>(data[0]) <= 3);
    if (!known) return false;
    if (type == "IDAT") data_.push_back(data);
    at += FRAME + length;
    if (type == "IEND") return length == 0 && !data_.empty() && at == file_.size();
  }
  // No IEND within MAX_CHUNKS, or the file broke off before it.
  return false;
}

std::optional<bool> PngCheck::step() {
  if (!unpacker_ || !unpack_some()) return false;
  if (!unpacker_->ended) return std::nullopt;
  // The stream must end exactly where the picture and the last IDAT part do.
  return expected_ == 0 && unpacker_->avail_in == 0 && unpacker_->next == data_.size();
}

// False when something is damaged.
bool PngCheck::unpack_some() {
  Unpacker& unpacker = *unpacker_;
  unpacker.next_out = reinterpret_cast<Bytef*>(unpacker.piece.data());
  unpacker.avail_out = PIECE;
  while (unpacker.avail_out > 0 && !unpacker.ended) {
    if (unpacker.avail_in == 0) {
      if (unpacker.next == data_.size()) return false;
      const std::string_view data = data_[unpacker.next++];
      unpacker.next_in = bytes_of(data);
      unpacker.avail_in = static_cast<uInt>(data.size());
    }
    const int result = inflate(&unpacker, Z_NO_FLUSH);
    // Z_BUF_ERROR only means no progress, as with an empty IDAT part; the loop then takes the next
    // one.
    if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) return false;
    unpacker.ended = result == Z_STREAM_END;
  }
  const std::size_t got = PIECE - unpacker.avail_out;
  // Tested before subtracting, which would wrap, and ends the work as soon as there is too much.
  if (got > expected_) return false;
  expected_ -= got;
  // Each row begins with one of five filters.
  for (std::size_t at = (row_bytes_ - unpacker.column) % row_bytes_; at < got; at += row_bytes_)
    if (static_cast<unsigned char>(unpacker.piece[at]) > 4) return false;
  // With rows of 301 bytes, a first piece of 524288 leaves column 247, so the next filter byte
  // stands at 54 in the second piece.
  unpacker.column = (unpacker.column + got) % row_bytes_;
  return true;
}

}  // namespace zrv
