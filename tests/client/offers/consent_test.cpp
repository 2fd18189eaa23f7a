/*
 * Checks two kinds of JSON that decide whether advertisements may run: the consent payload that
 * ZrvConsentState takes in, and the release policy that ZrvReleaseAdsPolicy validates against a
 * SHA-256. Both tests start from a sound document and change one thing at a time, so that a
 * refusal can be traced to that change. A refused consent leaves an error code in the snapshot,
 * and a refused policy yields no value at all.
 */
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/hash.h"
#include "base/json.h"
#include "base/resources.h"
#include "client/offers/consent_state.h"
#include "client/offers/release_ads_policy.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

const Json GRANTED{{"can_request_ads", true},
                   {"privacy_options_required", true},
                   {"analytics_allowed", true},
                   {"error_code", ""}};

// Replaces a key of the sound payload or adds one that it lacks, such as region. GRANTED itself
// stays as it is, since the change is made to a copy.
std::string with(const char* key, const Json& value) {
  Json payload = GRANTED;
  payload[key] = value;
  return to_text(payload);
}

// The payload told twice is put together from a first can_request_ads and the sound text without
// its opening brace, so the key occurs with false and then with true. Neither may win: the whole
// payload is refused. An unknown key with a text is accepted, one with a number isn't.
TEST(Consent, WhatIsNotUnderstoodWholeForbidsAds) {
  const struct {
    const char* name;
    std::string payload;
    const char* error;  // empty: accepted
  } cases[] = {
      {"sound", to_text(GRANTED), ""},
      {"other words", with("region", "EEA"), ""},
      {"nothing", "", "invalid_payload"},
      {"a list", "[]", "invalid_payload"},
      {"no flag", with("can_request_ads", "true"), "invalid_payload"},
      {"other number", with("version", 3), "invalid_payload"},
      {"told twice", R"({"can_request_ads":false,)" + to_text(GRANTED).substr(1), "invalid_payload"},
      {"too long", with("region", std::string(4096, 'x')), "invalid_payload"},
      {"long error", with("error_code", std::string(257, 'x')), "invalid_payload"},
      {"two lines", with("error_code", "a\nb"), "invalid_payload"},
      {"their error", with("error_code", "network"), "network"},
  };
  for (const auto& c : cases) {
    // Each case gets a new state, which starts as "disabled", so nothing is left over from the
    // case before.
    ZrvConsentState state;
    EXPECT_EQ(state.snapshot().error_code, "disabled");
    // false has two meanings here: the payload was not understood, or it was and reports an error.
    // In the second case the reported code, "network", is kept instead of "invalid_payload".
    EXPECT_EQ(state.apply_native(c.payload), *c.error == '\0') << c.name;
    const ConsentSnapshot now = state.snapshot();
    EXPECT_EQ(now.error_code, c.error) << c.name;
    EXPECT_EQ(now.can_request_ads, *c.error == '\0') << c.name;
    // The way to the privacy options stays open while the network has an error.
    EXPECT_EQ(now.privacy_options_required, now.error_code != "invalid_payload") << c.name;
  }
}

// Permission falls as soon as the question is asked again and not when the answer comes. A second
// refresh is refused while the first is running, so even a damaged answer has to end it, or no
// other could begin.
TEST(Consent, IsWithdrawnWhileItIsAskedForAnew) {
  ZrvConsentState state;
  state.apply_native(to_text(GRANTED));
  EXPECT_TRUE(state.begin_refresh());
  EXPECT_FALSE(state.begin_refresh());
  EXPECT_FALSE(state.snapshot().can_request_ads);
  EXPECT_TRUE(state.snapshot().refresh_in_flight);
  state.apply_native("damaged");
  EXPECT_FALSE(state.snapshot().refresh_in_flight);
}

Json release_policy() {
  return {{"release_manifest_sha256", std::string(64, 'a')},
          {"schema_version", 1},
          {"mode", "Production"},
          {"ads_sdk_version", "25.5.0"},
          {"application_id", "net.example.game"},
          {"audience", "adults"},
          {"countries", {"DE", "US"}},
          {"ad_app_id", "ca-app-pub-1~2"},
          {"ad_unit_id", "ca-app-pub-1/3"},
          {"ads_provider", "GoogleAdMob"},
          {"ssv_callback_url", "https://api.example.net/v1/callbacks/admob"},
          {"consent_policy",
           {{"provider", "GoogleUMP"},
            {"sdk_version", "4.0.0"},
            {"privacy_options", true},
            {"ad_personalization", "non_personalized"}}},
          {"sdk_disclosure_url", "https://example.net/sdk"},
          {"privacy_url", "https://example.net/privacy"},
          {"api_domain", "api.example.net"}};
}

// The hash is taken from the very text that is validated, so a refusal in these cases comes from
// the content. An empty result means refused.
std::string domain_of(const Json& policy) {
  const std::string body = to_text(policy);
  const auto valid = ZrvReleaseAdsPolicy::validate(body, sha256_hex(body));
  return valid ? valid->api_domain : "";
}

TEST(ReleaseAdsPolicy, HoldsOnlyWhole) {
  ASSERT_EQ(domain_of(release_policy()), "api.example.net");
  Json breaks = release_policy();
  // This key may be missing, but if it is there it is checked: "1/4" is refused below. A key that
  // the policy doesn't know, such as "more", is refused whatever it holds.
  breaks["interstitial_unit_id"] = "ca-app-pub-1/4";
  EXPECT_EQ(domain_of(breaks), "api.example.net");

  // The nested object has to match as strictly as the outer one: a fifth key beside the four known
  // ones spoils it.
  Json five_rules = release_policy()["consent_policy"];
  five_rules["more"] = true;
  // 250 different codes in capitals, AA to JP: nine letters with 26 each are 234, and 16 more
  // follow. As none is repeated or in lower case, those rules can't be what refuses the list.
  std::vector<std::string> crowd;
  for (char a = 'A'; a <= 'Z'; ++a)
    for (char b = 'A'; b <= 'Z' && crowd.size() < 250; ++b) crowd.push_back({a, b});
  const struct {
    const char* key;
    Json value;
  } cases[] = {
      {"schema_version", "1"},
      {"audience", "everybody"},
      {"countries", Json::array()},
      {"countries", {"DE", "DE"}},
      {"countries", {"de"}},
      {"countries", crowd},
      {"consent_policy", five_rules},
      {"application_id", "net.example.test"},
      {"ad_unit_id", "ca-app-pub-3940256099942544/5"},
      {"ssv_callback_url", "https://api.example.net/v1/callbacks/admob/"},
      {"privacy_url", ""},
      {"interstitial_unit_id", "1/4"},
      {"more", true},
  };
  for (const auto& c : cases) {
    Json policy = release_policy();
    policy[c.key] = c.value;
    EXPECT_EQ(domain_of(policy), "") << c.key << " " << to_text(c.value).substr(0, 80);
  }
}

TEST(ReleaseAdsPolicy, IsTheOneThatTheAddOnWasBuiltWith) {
  const std::string body = to_text(release_policy());
  // The same hash in capitals is refused: the comparison is exact and lower case is expected.
  std::string loud = sha256_hex(body);
  for (char& c : loud) c = static_cast<char>(std::toupper(c));
  EXPECT_FALSE(ZrvReleaseAdsPolicy::validate(body, loud));
  EXPECT_FALSE(ZrvReleaseAdsPolicy::validate(body, sha256_hex("another")));

  TemporaryFolder folder;
  Files files{folder.path()};
  const char* const NAME = "addons/zrv_platform/bin/release-ads-policy.json";
  const Resources shipped({folder.path()});
  EXPECT_EQ(ZrvReleaseAdsPolicy::bundled(shipped), "");
  // bundled() only reads: blanks are no policy, yet they are returned. A file of exactly LIMIT
  // bytes is given back whole, while one byte more gives an empty text and not the first LIMIT
  // bytes.
  files.write(NAME, std::string(ZrvReleaseAdsPolicy::LIMIT, ' '));
  EXPECT_EQ(ZrvReleaseAdsPolicy::bundled(shipped).size(), ZrvReleaseAdsPolicy::LIMIT);
  files.write(NAME, std::string(ZrvReleaseAdsPolicy::LIMIT + 1, ' '));
  EXPECT_EQ(ZrvReleaseAdsPolicy::bundled(shipped), "");
}

}  // namespace
}  // namespace zrv
