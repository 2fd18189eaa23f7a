/*
 * Reads the bundled ads policy and accepts it only as a whole. The text must first match the hash
 * from the native add-on; then a table of rules tests the fields, and conditions across fields
 * follow. A single failure gives nothing, and of an accepted policy only the backend's domain is
 * kept.
 */
#include "client/offers/release_ads_policy.h"

#include <algorithm>
#include <array>
#include <set>

#include "base/hash.h"
#include "base/json.h"
#include "base/resources.h"
#include "base/utf8.h"

namespace zrv {
namespace {

constexpr std::size_t MAX_TEXT = 2048;  // characters
constexpr std::size_t MAX_COUNTRIES = 249;
constexpr std::string_view TEST_PUBLISHER = "3940256099942544";

bool is_text(const Json& value) {
  const auto text = read_text(value, 1);
  return text && count_characters(*text) <= MAX_TEXT;
}

// Of an ad that brings money, not of the network's public test ads.
bool is_unit(const Json& value) {
  // is_text comes first, so that the text read again is there to be searched.
  return is_text(value) && read_text(value)->find(TEST_PUBLISHER) == std::string::npos;
}

bool is_interstitial(const Json& value) {
  return is_unit(value) && read_text(value)->starts_with("ca-app-pub-");
}

// Tests the form alone: "US" passes, "us" does not.
bool is_country(const Json& value) {
  const auto capital = [](char c) { return c >= 'A' && c <= 'Z'; };
  const auto text = read_text(value, 2, 2);
  return text && std::ranges::all_of(*text, capital);
}

bool are_countries(const Json& value) {
  if (!value.is_array() || value.empty() || value.size() > MAX_COUNTRIES) return false;
  // A set drops duplicates, so "US" given twice leaves one of two and is refused.
  return std::ranges::all_of(value, is_country) &&
         std::set<Json>(value.begin(), value.end()).size() == value.size();
}

bool is_consent_policy(const Json& value) {
  // With the size fixed at four, a field beyond these is refused too.
  return value.is_object() && value.size() == 4 && field(value, "provider") == "GoogleUMP" &&
         field(value, "sdk_version") == "4.0.0" && field(value, "privacy_options") == true &&
         field(value, "ad_personalization") == "non_personalized";
}

template <const char* expected>
bool is(const Json& value) {
  return value == expected;
}
// Named arrays, because a string literal can't be a template argument.
constexpr char PRODUCTION[] = "Production", SDK[] = "25.5.0", PROVIDER[] = "GoogleAdMob", ADULTS[] = "adults";

// The lambdas in the table capture nothing, which lets them become plain function pointers.
struct Rule {
  const char* key;
  bool (*holds)(const Json&);
};
// clang-format off
constexpr std::array<Rule, 15> RULES{{
  {"release_manifest_sha256", [](const Json& v) { return read_text(v, 64, 64).has_value(); }},
  {"schema_version",          [](const Json& v) { return v == 1; }},
  {"mode",                    is<PRODUCTION>},
  {"ads_sdk_version",         is<SDK>},
  {"application_id",          [](const Json& v) { return is_text(v) && !read_text(v)->ends_with(".test"); }},
  {"audience",                is<ADULTS>},
  {"countries",               are_countries},
  {"ad_app_id",               is_unit},
  {"ad_unit_id",              is_unit},
  {"ads_provider",            is<PROVIDER>},
  {"ssv_callback_url",        is_text},
  {"consent_policy",          is_consent_policy},
  {"sdk_disclosure_url",      is_text},
  {"privacy_url",             is_text},
  {"api_domain",              is_text},
}};
// clang-format on

}  // namespace

std::string ZrvReleaseAdsPolicy::bundled(const Resources& files) {
  std::string body = files.read("addons/zrv_platform/bin/release-ads-policy.json").value_or("");
  // Too long ends like missing: as an empty text, which validate refuses.
  return body.size() <= LIMIT ? body : std::string();
}

std::optional<ZrvReleaseAdsPolicy> ZrvReleaseAdsPolicy::validate(std::string_view body,
                                                                 std::string_view native_hash) {
  // The hash is taken over the raw bytes before parsing, so even an added space breaks the match.
  if (body.empty() || body.size() > LIMIT || sha256_hex(body) != native_hash) return std::nullopt;
  const auto policy = parse_json(body);
  if (!policy || !policy->is_object()) return std::nullopt;
  const bool sells_breaks = policy->contains("interstitial_unit_id");
  const auto holds = [&](const Rule& rule) { return rule.holds(field(*policy, rule.key)); };
  // The count refuses unknown keys: there must be exactly 15, or 16 with the optional
  // interstitial_unit_id.
  if (policy->size() != RULES.size() + (sells_breaks ? 1 : 0) || !std::ranges::all_of(RULES, holds) ||
      (sells_breaks && !is_interstitial(field(*policy, "interstitial_unit_id"))))
    return std::nullopt;
  // The rule for api_domain has passed, so there is a text to read.
  std::string domain = *read_text(field(*policy, "api_domain"));
  // Compared as a whole: another host, a port or a trailing slash is refused.
  if (field(*policy, "ssv_callback_url") != "https://" + domain + "/v1/callbacks/admob") return std::nullopt;
  return ZrvReleaseAdsPolicy{std::move(domain)};
}

}  // namespace zrv
