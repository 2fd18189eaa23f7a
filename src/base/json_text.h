// Writes compact JSON straight into a string, for records that are sent twenty times a second.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/math.h"

namespace zrv {

class JsonText {
 public:
  void begin_object() { open('{'); }
  void end_object() { close('}'); }
  void begin_array() { open('['); }
  void end_array() { close(']'); }

  // Keys are our own names and are written without escaping.
  void key(std::string_view name);

  void value(double v);
  void value(std::int64_t v);
  void value(int v) { value(static_cast<std::int64_t>(v)); }
  void value(bool v);
  void value(std::string_view v);
  void value(const char* v) { value(std::string_view(v)); }
  void value(const std::string& v) { value(std::string_view(v)); }
  void value(const Vec3& v);  // [x,y,z]
  // Text that is a whole JSON value already.
  void raw(std::string_view json);

  template <class T>
  void field(std::string_view name, const T& v) {
    key(name);
    value(v);
  }

  std::string_view text() const { return {buffer_.data(), size_}; }
  std::string take();
  // Keeps the memory, for the next text.
  void clear() { size_ = 0; }

 private:
  // Room for a comma and that many characters; `end` is where they stopped.
  char* begin_value(std::size_t longest);
  void end_value(const char* end) { size_ = static_cast<std::size_t>(end - buffer_.data()); }
  void open(char c);
  void close(char c);

  std::string buffer_;  // longer than the text, as a rule
  std::size_t size_ = 0;
};

// The shortest text that reads back as the same number; whole numbers carry no point.
void append_number(std::string& out, double v);

}  // namespace zrv
