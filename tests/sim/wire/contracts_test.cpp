/*
 * Checks how records are held to a schema, on the way out and on the way in. The fixture writes a
 * small schema and a build identity to a temporary folder and loads contracts from there, so a
 * test can also load broken ones. from_value() judges a parsed value, encode() writes text in the
 * schema's order, and decode() reads text under stricter rules. Refusal shows as an empty result
 * or an empty text, and a broken schema also as a logged error.
 */
#include "sim/wire/contracts.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/log.h"
#include "base/resources.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

// Two things here are easy to undo: field_order differs from the order in which the models list
// their fields, and server_id and count have no omit_null, so they show what becomes of a missing
// value.
constexpr const char* SCHEMA = R"({
  "enums": {"Team": ["red", "blue"]},
  "models": {
    "Item": {"name": {"type": "string", "required": true}},
    "Order": {
      "player_id": {"type": "string", "required": true},
      "server_id": {"type": "string?", "required": false},
      "item_id": {"type": "string", "required": false, "omit_null": true},
      "content_hash": {"type": "string", "required": false, "omit_null": true},
      "count": {"type": "int", "required": false},
      "big": {"type": "uint", "required": false, "omit_null": true},
      "team": {"type": "Team", "required": false, "omit_null": true},
      "at": {"type": "DateTimeOffset", "required": false, "omit_null": true},
      "tags": {"type": "string[]", "required": false, "omit_null": true},
      "items": {"type": "Item[]", "required": false, "omit_null": true}
    }
  },
  "field_order": {
    "Item": ["name"],
    "Order": ["count", "player_id", "server_id", "item_id", "content_hash", "big", "team", "at", "tags", "items"]
  }
})";
// The capital F at the end is meant: ids may have capital hex digits, while content_hash below may
// not.
constexpr const char* ID = "0a1b2c3d-0000-0000-0000-00000000000F";

class ContractsTest : public testing::Test {
 protected:
  // Each call writes over the schema and identity of the one before, in the same folder.
  ZrvContracts load(std::string_view schema, std::string_view identity) {
    write_file(folder_.path() / "Content/wire-schema.json", schema);
    write_file(folder_.path() / "Content/build-identity.json", identity);
    return ZrvContracts(Resources({folder_.path()}));
  }

  // Must stay above contracts_, whose initializer already writes to this folder through load().
  TemporaryFolder folder_;
  ZrvContracts contracts_ = load(SCHEMA, "{}");
};

TEST_F(ContractsTest, EachFieldTypeHasItsBounds) {
  const std::string hash(64, 'a');
  // Four bytes in UTF-8, but a pair in UTF-16. 2048 of them therefore reach the limit of 4096
  // exactly, and one "x" more is too long.
  const std::string wide = "\xf0\x9f\x98\x80";  // counts as two
  std::string many_wide;
  for (int i = 0; i < 2048; ++i) many_wide += wide;
  // Good and bad values sit right at a bound where there is one: 2147483647 passes as a count and
  // 2147483648 doesn't. 12.0 passes as a whole number, and null passes for an optional field but
  // not for player_id. 2026 has no 29 February. Tags may not repeat, while equal items may.
  const struct {
    const char* field;
    Json good;
    Json bad;
  } cases[] = {
      {"count", 2147483647, 2147483648},
      {"count", 12.0, 12.5},
      {"count", 0, -1},
      {"count", nullptr, true},
      {"big", 4294967295, 4294967296},
      {"team", "blue", "green"},
      {"item_id", "any", ""},
      {"item_id", std::string(4096, 'x'), std::string(4097, 'x')},
      {"item_id", many_wide, many_wide + "x"},
      {"player_id", ID, "x"},
      {"player_id", ID, nullptr},
      {"player_id", ID, "00000000-0000-0000-0000-000000000000"},
      {"server_id", "dev-1", 1},
      {"content_hash", hash, std::string(64, 'A')},
      {"content_hash", hash, hash + "a"},
      {"at", "2026-02-28T00:00:00Z", "2026-02-29T00:00:00Z"},
      {"tags", {"a", "b"}, {"a", "b", "a"}},
      {"tags", Json::array(), "a"},
      {"items", Json::array({{{"name", "x"}}, {{"name", "x"}}}), Json::array({{{"nam", "x"}}})},
  };
  for (const auto& c : cases) {
    // The valid player_id keeps the record complete, so only the field under test can decide. For
    // player_id itself the row's value replaces it.
    Json record{{"player_id", ID}};
    record[c.field] = c.good;
    EXPECT_TRUE(contracts_.from_value("Order", record)) << c.field << " " << to_text(c.good).substr(0, 60);
    record[c.field] = c.bad;
    EXPECT_FALSE(contracts_.from_value("Order", record)) << c.field << " " << to_text(c.bad).substr(0, 60);
  }
  EXPECT_FALSE(contracts_.from_value("Order", Json::object())) << "player_id is required";
  EXPECT_FALSE(contracts_.from_value("Absent", Json::object()));
  EXPECT_FALSE(contracts_.from_value("Order", Json{{"player_id", ID}, {"unknown", std::string(65536, 'x')}}));
}

TEST_F(ContractsTest, EncodesInSchemaOrder) {
  const Json record{{"items", Json::array({{{"name", "x"}}})}, {"player_id", ID}, {"count", 3.0}};
  // Items were given first but come last, 3.0 is written as 3, and the missing server_id appears
  // as null because it lacks omit_null. The other missing fields are left out.
  const std::string text =
      std::string(R"({"count":3,"player_id":")") + ID + R"(","server_id":null,"items":[{"name":"x"}]})";
  EXPECT_EQ(contracts_.encode("Order", record), text);
  const auto decoded = contracts_.decode("Order", text);
  ASSERT_TRUE(decoded);
  EXPECT_EQ(to_text(*decoded), text);
}

TEST_F(ContractsTest, OnlyAnswersMayHoldUnknownKeys) {
  const Json outside{{"player_id", ID}, {"extra", 1}};
  const Json inside{{"player_id", ID}, {"items", Json::array({{{"name", "x"}, {"extra", 1}}})}};
  // Unknown keys are dropped at the top and inside an item alike. With true as the third argument
  // decode() refuses them instead, and encode() answers with an empty text.
  for (const Json& record : {outside, inside}) {
    const auto answer = contracts_.decode("Order", to_text(record));
    ASSERT_TRUE(answer);
    EXPECT_EQ(to_text(*answer).find("extra"), std::string::npos);
    EXPECT_FALSE(contracts_.decode("Order", to_text(record), true));
    EXPECT_EQ(contracts_.encode("Order", record), "");
  }
}

TEST_F(ContractsTest, DecodingIsStricterThanParsing) {
  // Adds further text after the player_id, so each case has to begin with a comma.
  const auto decodes = [&](const std::string& further) {
    return contracts_.decode("Order", std::string(R"({"player_id":")") + ID + '"' + further + "}")
        .has_value();
  };
  EXPECT_TRUE(decodes(R"(,"count":12)"));
  // A whole number must also be written as one here, though from_value() takes 12.0 as a parsed
  // value.
  EXPECT_FALSE(decodes(R"(,"count":12.0)"));
  EXPECT_FALSE(decodes(R"(,"count":1.2e1)"));
  EXPECT_FALSE(decodes(R"(,"count":1,"c\u006funt":2)"));
  EXPECT_TRUE(decodes(R"(,"a":{"x":1},"b":[{"x":1},{"x":2}],"x":"x")"))
      << "keys repeat only within one object";
}

TEST_F(ContractsTest, BrokenSchemaRefusesEverythingAndIsTold) {
  const std::string identity = R"({"protocol_version":1,"content_hash":")" + std::string(64, '0') + "\"}";
  // Shows that the identity itself is good, so the empty hashes below can only come from the
  // schema.
  EXPECT_EQ(load(SCHEMA, identity).build_identity_hash(), std::string(64, '0'));
  const LogCapture log;
  // Not JSON at all, no object, an unknown type, an order that names another field, and an order
  // that leaves one out.
  const char* broken[] = {
      "", "[]",
      R"({"models":{"Item":{"a":{"type":"Missing","required":true}}},"field_order":{"Item":["a"]}})",
      R"({"models":{"Item":{"a":{"type":"int","required":true}}},"field_order":{"Item":["b"]}})",
      R"({"models":{"Item":{"a":{"type":"int","required":true}}},"field_order":{"Item":[]}})"};
  for (const char* schema : broken) {
    const ZrvContracts contracts = load(schema, identity);
    EXPECT_FALSE(contracts.from_value("Item", {{"a", 1}})) << schema;
    EXPECT_EQ(contracts.build_identity_hash(), "") << schema;
  }
  // One message for each load, and none from the calls made on the refused contracts afterwards.
  EXPECT_EQ(log.errors(), std::vector<std::string>(std::size(broken), "Invalid wire schema"));
}

TEST_F(ContractsTest, IdentityOfAnotherProtocolOrFormIsNone) {
  const std::string hash = "\"" + std::string(64, '0') + "\"";
  // Cut-off text, another protocol, no protocol, and a hash that is too short.
  for (const std::string& identity :
       {std::string("{"), R"({"protocol_version":2,"content_hash":)" + hash + "}",
        R"({"content_hash":)" + hash + "}", std::string(R"({"protocol_version":1,"content_hash":"0"})")}) {
    EXPECT_EQ(load(SCHEMA, identity).build_identity_hash(), "") << identity;
  }
}

TEST(Contracts, DuplicateKeysAndOpenBrackets) {
  // Equal values in a list are no keys, and a bracket inside a text closes nothing.
  EXPECT_TRUE(ZrvContracts::no_duplicate_keys(R"({"a":["a","a"],"b":{"a":"}"}})"));
  EXPECT_FALSE(ZrvContracts::no_duplicate_keys(R"({"b":{"a":1,"a":1}})"));
  // Both keys are "a", once escaped and once with a space before the colon.
  EXPECT_FALSE(ZrvContracts::no_duplicate_keys(R"({"\u0061":1,"a" :1})"));
  // Brackets have to match as well: here one stays open, and below one closes too many.
  EXPECT_FALSE(ZrvContracts::no_duplicate_keys(R"([{})"));
  EXPECT_FALSE(ZrvContracts::no_duplicate_keys("{}]"));
}

TEST(Contracts, ContentHashCoversNamesSizesAndBytes) {
  // Files are sorted by name, whatever order they come in. Each adds its name, its size and its
  // bytes, with a line break after each part, so an empty file still counts: "a", 0, nothing.
  EXPECT_EQ(ZrvContracts::content_hash({{"b", "xy"}, {"a", ""}}),
            ZrvContracts::hash_bytes("a\n0\n\nb\n2\nxy\n"));
}

}  // namespace
}  // namespace zrv
