#include "base/random.h"

#include <unistd.h>

#include <algorithm>
#include <cassert>
#include <cstdlib>

#include "base/hash.h"

namespace zrv {

std::uint64_t Random::bits() {
  state_ += 0x9e3779b97f4a7c15;
  std::uint64_t mixed = state_;
  mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
  mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
  return mixed ^ (mixed >> 31);
}

double Random::real(double from, double to) {
  assert(from <= to);
  const double share = static_cast<double>(bits() >> 11) * 0x1p-53;
  const double value = from + share * (to - from);
  return value < to ? value : from;  // the sum may round up to `to`
}

std::int64_t Random::whole(std::int64_t first, std::int64_t last) {
  assert(first <= last);
  const std::uint64_t count = static_cast<std::uint64_t>(last) - static_cast<std::uint64_t>(first) + 1;
  std::uint64_t value = bits();
  if (count == 0) return static_cast<std::int64_t>(value);  // every number there is
  // Values below 2^64 modulo count would make the low results more likely than the others.
  const std::uint64_t uneven = (0 - count) % count;
  while (value < uneven) value = bits();
  return static_cast<std::int64_t>(static_cast<std::uint64_t>(first) + value % count);
}

void secure_bytes(std::span<std::uint8_t> out) {
  constexpr std::size_t MOST = 256;  // a single request gives no more
  for (std::size_t at = 0; at < out.size(); at += MOST) {
    if (::getentropy(out.data() + at, std::min(MOST, out.size() - at)) != 0) std::abort();
  }
}

std::string make_uuid() {
  std::uint8_t bytes[16];
  secure_bytes(bytes);
  bytes[6] = static_cast<std::uint8_t>((bytes[6] & 0x0f) | 0x40);
  bytes[8] = static_cast<std::uint8_t>((bytes[8] & 0x3f) | 0x80);
  std::string text = hex(bytes);
  for (const std::size_t at : {8, 13, 18, 23}) text.insert(at, 1, '-');
  return text;
}

bool is_uuid(std::string_view text) {
  constexpr std::string_view FORM = "00000000-0000-0000-0000-000000000000";
  if (text.size() != FORM.size() || text == FORM) return false;
  for (std::size_t i = 0; i < FORM.size(); ++i) {
    const char c = text[i];
    const bool digit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    if (FORM[i] == '-' ? c != '-' : !digit) return false;
  }
  return true;
}

}  // namespace zrv
