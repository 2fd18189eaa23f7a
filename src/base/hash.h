// SHA-256, also where no cryptography library exists (the browser).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace zrv {

class Sha256 {
 public:
  void add(std::string_view bytes);
  // Ends the calculation; nothing may be added afterwards.
  std::array<std::uint8_t, 32> finish();

 private:
  void mix(const std::uint8_t* block);

  std::array<std::uint32_t, 8> state_{0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                      0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
  std::array<std::uint8_t, 64> pending_{};
  std::size_t pending_size_ = 0;
  std::uint64_t size_ = 0;
};

// Lower-case hexadecimal digits.
std::string hex(std::span<const std::uint8_t> bytes);
std::string sha256_hex(std::string_view bytes);
// Proves that whoever sent the message knows the key (HMAC-SHA-256).
std::string signature_hex(std::string_view key, std::string_view message);

}  // namespace zrv
