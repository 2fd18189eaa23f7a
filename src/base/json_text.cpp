#include "base/json_text.h"

#include <cassert>
#include <charconv>

#include "base/json.h"

namespace zrv {

namespace {

// Nearly every number on the wire is a multiple of 0.001; writing those as whole thousandths is
// several times faster than the general shortest form and gives the same text.
bool append_thousandths(std::string& out, double v) {
  constexpr double LIMIT = 1e9;
  if (!(std::abs(v) < LIMIT)) return false;
  const auto thousandths = static_cast<std::int64_t>(std::llround(v * 1000.0));
  if (static_cast<double>(thousandths) / 1000.0 != v) return false;
  char buffer[24];
  char* at = buffer;
  std::uint64_t rest = static_cast<std::uint64_t>(std::abs(thousandths));
  if (thousandths < 0) *at++ = '-';
  at = std::to_chars(at, buffer + sizeof buffer, rest / 1000).ptr;
  rest %= 1000;
  if (rest != 0) {
    *at++ = '.';
    for (std::uint64_t unit = 100; rest != 0; unit /= 10) {
      *at++ = static_cast<char>('0' + rest / unit);
      rest %= unit;
    }
  }
  out.append(buffer, at);
  return true;
}

void append_escaped(std::string& out, std::string_view v) {
  constexpr char HEX[] = "0123456789abcdef";
  for (const char c : v) {
    if (c == '"' || c == '\\') {
      out += '\\';
      out += c;
    } else if (static_cast<unsigned char>(c) < 0x20) {
      out += "\\u00";
      out += HEX[(c >> 4) & 15];
      out += HEX[c & 15];
    } else {
      out += c;
    }
  }
}

}  // namespace

void append_number(std::string& out, double v) {
  assert(std::isfinite(v));
  if (append_thousandths(out, v)) return;
  // Not std::to_chars: the browser's library can't write reals with it.
  std::string text = Json(v).dump();
  if (text.ends_with(".0")) text.resize(text.size() - 2);
  out += text;
}

void JsonText::separate() {
  if (text_.empty()) return;
  const char last = text_.back();
  if (last != '{' && last != '[' && last != ':') text_ += ',';
}

void JsonText::open(char c) {
  separate();
  text_ += c;
}

void JsonText::close(char c) {
  text_ += c;
}

void JsonText::key(std::string_view name) {
  separate();
  text_ += '"';
  text_ += name;
  text_ += "\":";
}

void JsonText::value(double v) {
  separate();
  append_number(text_, v);
}

void JsonText::value(std::int64_t v) {
  separate();
  char buffer[24];
  text_.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, v).ptr);
}

void JsonText::value(bool v) {
  separate();
  text_ += v ? "true" : "false";
}

void JsonText::value(std::string_view v) {
  separate();
  text_ += '"';
  append_escaped(text_, v);
  text_ += '"';
}

void JsonText::value(const Vec3& v) {
  begin_array();
  value(v.x);
  value(v.y);
  value(v.z);
  end_array();
}

void JsonText::null() {
  separate();
  text_ += "null";
}

void JsonText::raw(std::string_view json) {
  separate();
  text_ += json;
}

}  // namespace zrv
