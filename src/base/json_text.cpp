#include "base/json_text.h"

#include <algorithm>
#include <cassert>
#include <charconv>

#include "base/json.h"

namespace zrv {

namespace {

constexpr std::size_t LONGEST_NUMBER = 32;

// Nearly every number on the wire has at most four decimals; writing those as a whole number of steps is
// several times faster than the general shortest form and gives the same text.
char* write_steps(char* at, double v) {
  constexpr double LIMIT = 1e8;
  constexpr std::uint64_t STEPS = 10000;
  if (!(std::abs(v) < LIMIT)) return nullptr;
  const auto steps = static_cast<std::int64_t>(v * STEPS + std::copysign(0.5, v));
  if (static_cast<double>(steps) / STEPS != v) return nullptr;
  std::uint64_t rest = static_cast<std::uint64_t>(std::abs(steps));
  if (steps < 0) *at++ = '-';
  at = std::to_chars(at, at + LONGEST_NUMBER / 2, rest / STEPS).ptr;
  rest %= STEPS;
  if (rest != 0) *at++ = '.';
  for (std::uint64_t unit = STEPS / 10; rest != 0; unit /= 10) {
    *at++ = static_cast<char>('0' + rest / unit);
    rest %= unit;
  }
  return at;
}

char* write_number(char* at, double v) {
  assert(std::isfinite(v));
  if (char* const end = write_steps(at, v)) return end;
  // Not std::to_chars: the browser's library can't write reals with it.
  std::string text = Json(v).dump();
  if (text.ends_with(".0")) text.resize(text.size() - 2);
  return std::copy(text.begin(), text.end(), at);
}

char* write_escaped(char* at, std::string_view v) {
  constexpr char HEX[] = "0123456789abcdef";
  for (const char c : v) {
    if (static_cast<unsigned char>(c) < 0x20) {
      at = std::copy_n("\\u00", 4, at);
      *at++ = HEX[(c >> 4) & 15];
      *at++ = HEX[c & 15];
    } else {
      if (c == '"' || c == '\\') *at++ = '\\';
      *at++ = c;
    }
  }
  return at;
}
constexpr std::size_t LONGEST_ESCAPE = 6;

}  // namespace

void append_number(std::string& out, double v) {
  char number[LONGEST_NUMBER];
  out.append(number, write_number(number, v));
}

std::string JsonText::take() {
  buffer_.resize(size_);
  size_ = 0;
  return std::move(buffer_);
}

char* JsonText::begin_value(std::size_t longest) {
  if (buffer_.size() - size_ <= longest) buffer_.resize(2 * buffer_.size() + longest + 256);
  char* at = buffer_.data() + size_;
  const char last = size_ == 0 ? '[' : at[-1];
  if (last != '{' && last != '[' && last != ':') *at++ = ',';
  return at;
}

void JsonText::open(char c) {
  char* at = begin_value(1);
  *at++ = c;
  end_value(at);
}

void JsonText::close(char c) {
  if (size_ == buffer_.size()) buffer_ += c;
  buffer_[size_++] = c;
}

void JsonText::key(std::string_view name) {
  char* at = begin_value(name.size() + 3);
  *at++ = '"';
  at = std::copy(name.begin(), name.end(), at);
  *at++ = '"';
  *at++ = ':';
  end_value(at);
}

void JsonText::value(double v) {
  end_value(write_number(begin_value(LONGEST_NUMBER), v));
}

void JsonText::value(std::int64_t v) {
  char* const at = begin_value(LONGEST_NUMBER);
  end_value(std::to_chars(at, at + LONGEST_NUMBER, v).ptr);
}

void JsonText::value(bool v) {
  raw(v ? "true" : "false");
}

void JsonText::value(std::string_view v) {
  char* at = begin_value(LONGEST_ESCAPE * v.size() + 2);
  *at++ = '"';
  at = write_escaped(at, v);
  *at++ = '"';
  end_value(at);
}

void JsonText::value(const Vec3& v) {
  begin_array();
  value(v.x);
  value(v.y);
  value(v.z);
  end_array();
}

void JsonText::raw(std::string_view json) {
  end_value(std::copy(json.begin(), json.end(), begin_value(json.size())));
}

}  // namespace zrv
