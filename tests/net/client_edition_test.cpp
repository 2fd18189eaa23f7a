#include "net/client_edition.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/files.h"
#include "base/json.h"
#include "net/client_config.h"
#include "net/tls_context.h"
#include "tests/base/temporary_folder.h"
#include "tests/net/backend_fixture.h"
#include "tools/local/certificates.h"

namespace zrv {
namespace {

using namespace ZrvClientEdition;

constexpr Features DEMO{.debug = true, .brox_demo = true};
constexpr Features FULL{.debug = true};

TEST(ClientEdition, LetsOutOnlyWhatTheDemoNeeds) {
  const std::string id = "0f8fad5b-d9cb-469f-a165-70867728950e";
  const struct {
    const char* method;
    std::string path;
    bool allowed;
  } cases[] = {
      {"GET", "/v1/config?protocol_version=1", true},
      {"GET", "/v1/store", true},
      {"POST", "/v1/store", false},
      {"GET", "/v1/auth/guest", false},
      {"POST", "/v1/auth/guest", true},
      {"DELETE", "/v1/account", true},
      {"DELETE", "/v1/profile", false},
      {"POST", "/v1/profile/cosmetics/equip", false},
      {"POST", "/v1/rooms/join", true},
      {"POST", "/v1/rooms/join/x", false},
      {"GET", "/v1/rooms/" + id + "/start", true},
      {"GET", "/v1/rooms/" + id.substr(1) + "/start", false},
      {"GET", "/v1/rooms/" + id + "x/start", false},
      {"GET", "/v1/rooms/" + std::string(36, '/') + "/start", false},
      {"DELETE", "/v1/queue/" + id, true},
      {"GET", "/v1/matches/" + id, false},
      {"GET", "/v1/matches/" + id + "/result", true},
      {"PUT", "/v1/queue", false},
      {"POST", "/v1/reports", false},
  };
  for (const auto& c : cases)
    EXPECT_EQ(request_allowed(c.path, c.method, Json()), c.allowed) << c.method << c.path;
  EXPECT_TRUE(request_allowed("/v1/store/buy", "POST", {{"currency", "brox_points"}}));
  EXPECT_FALSE(request_allowed("/v1/store/buy", "POST", {{"currency", "gold"}}));
}

TEST(ClientEdition, KnowsAnEarnedProfile) {
  const Json earned = parse_json(R"({"inventory":{"grenade":0,"medkit":1},
      "earned_inventory":{"medkit":1,"grenade":0},"equipped":{},"heroes":{"owned":["a"],"earned":["a","b"],"selected":"a"},"cosmetics":{"owned":[]},"gold":null})")
                          .value();
  EXPECT_TRUE(profile_valid(earned));
  const struct {
    const char* pointer;
    Json value;
  } faults[] = {{"/gold", 0},
                {"/cash", 5},
                {"/inventory", {{"grenade", 0}, {"medkit", 2}}},
                {"/earned_inventory", nullptr},
                {"/heroes/owned", {"c"}},
                {"/heroes/selected", "c"},
                {"/heroes/earned", nullptr},
                {"/equipped", {{"outfit", "x"}}},
                {"/cosmetics/owned", {"x"}}};
  for (const auto& fault : faults) {
    Json profile = earned;
    profile[Json::json_pointer(fault.pointer)] = fault.value;
    EXPECT_FALSE(profile_valid(profile)) << fault.pointer;
  }
  EXPECT_FALSE(policy_valid({{"edition", "demo"}, {"ranked", false}}));
}

struct ClientConfigTest : ApiTest {
  ~ClientConfigTest() override { unsetenv("ZRV_CLIENT_APP_CONFIG"); }
  TemporaryFolder folder;
  Resources nothing_shipped{{}};
};

TEST_F(ClientConfigTest, ComesFromWhereTheEditionSays) {
  const std::string file = (folder.path() / "config.json").string();
  setenv("ZRV_CLIENT_APP_CONFIG", file.c_str(), 1);
  EXPECT_EQ(config_path(FULL), file);
  EXPECT_EQ(config_path(DEMO), "Content/demo-client-config.json");
  ASSERT_TRUE(write_file(file, R"({"api_url":"https://a.example","test_only":true})"));
  const ClientConfig config = load_client_config(nothing_shipped, FULL);
  EXPECT_EQ(config.api_url, "https://a.example");
  EXPECT_EQ(config.region, "beta");
  EXPECT_TRUE(apply_client_config(config, FULL, api, usable_authority));
  EXPECT_EQ(apply_client_config(config, {}, api, usable_authority).code(), "unavailable");

  ASSERT_TRUE(write_file(file, "[]"));
  EXPECT_EQ(
      apply_client_config(load_client_config(nothing_shipped, FULL), FULL, api, usable_authority).code(),
      "unavailable");
  setenv("ZRV_CLIENT_APP_CONFIG", "", 1);
  EXPECT_EQ(config_path(FULL), "Content/client-config.json");
}

TEST_F(ClientConfigTest, AnAuthorityMustBeReadable) {
  ClientConfig config{.api_url = address(), .ca_path = (folder.path() / "ca.pem").string()};
  EXPECT_TRUE(write_file(config.ca_path, "no certificate"));
  EXPECT_EQ(apply_client_config(config, FULL, api, usable_authority).code(), "invalid_response");
  const std::string authority = make_authority("test").certificate;
  EXPECT_TRUE(write_file(config.ca_path, authority));
  EXPECT_TRUE(apply_client_config(config, FULL, api, usable_authority));
  EXPECT_EQ(api.trusted_ca, authority);
}

}  // namespace
}  // namespace zrv
