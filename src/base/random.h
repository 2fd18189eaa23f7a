// Random numbers: a seeded generator with the same sequence on every build, and secure bytes for
// keys and ids.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace zrv {

// Neighbouring seeds give unrelated numbers from the first draw on, so a shot may seed its own.
class Random {
 public:
  explicit Random(std::uint64_t seed) : state_(seed) {}

  std::uint64_t bits();
  // In [from, to).
  double real(double from, double to);
  // In [first, last], both included.
  std::int64_t whole(std::int64_t first, std::int64_t last);

 private:
  std::uint64_t state_;
};

// From the operating system; ends the program when that has none to give.
void secure_bytes(std::span<std::uint8_t> out);

// Version 4, lower case.
std::string make_uuid();

// Five groups of hexadecimal digits in either case, not all zero; version digits don't matter.
bool is_uuid(std::string_view text);

}  // namespace zrv
