/*
 * Checks SHA-256 and the keyed signature built on it against known results, and the incremental
 * Sha256 against the one-call form. A Sha256 takes its bytes through add in pieces and gives the
 * digest from finish.
 */
#include "base/hash.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(Sha256, MatchesPublishedDigests) {
  const struct {
    std::string bytes;
    const char* digest;
  } cases[] = {
      {"", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
      {"abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
      {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
       "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1"},
      {std::string(1000000, 'a'), "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0"},
  };
  for (const auto& c : cases) EXPECT_EQ(sha256_hex(c.bytes), c.digest);
}

TEST(Sha256, DoesNotDependOnHowTheBytesArrive) {
  // 200 bytes are three blocks of 64 and 8 bytes more, so the cuts fall before, on and after block
  // borders. The first and last cut also add an empty piece.
  const std::string bytes(200, 'x');
  for (std::size_t cut = 0; cut <= bytes.size(); ++cut) {
    Sha256 hash;
    hash.add(std::string_view(bytes).substr(0, cut));
    hash.add(std::string_view(bytes).substr(cut));
    ASSERT_EQ(hex(hash.finish()), sha256_hex(bytes)) << cut;
  }
}

TEST(Signature, MatchesPublishedOnes) {
  const struct {
    std::string key, message;
    const char* signature;
  } cases[] = {
      {"Jefe", "what do ya want for nothing?",
       "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843"},
      {std::string(131, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First",
       "60e431591ee0b67f0d8a26aacbf5b77f8e0bc6213728c5140546040f0ee37f54"},
  };
  // The 131-byte key is longer than a 64-byte block, so HMAC hashes it first; the 4-byte key is
  // padded with zeros instead.
  for (const auto& c : cases) EXPECT_EQ(signature_hex(c.key, c.message), c.signature);
}

}  // namespace
}  // namespace zrv
