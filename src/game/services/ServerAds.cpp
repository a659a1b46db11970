/*
 * Keeps the server's latest valid rules in adServe and checks each advert against them. An advert
 * needs the general switch, a completed tutorial, enough time since the last one and a 1 for the
 * game mode.
 */
#include "game/services/ServerAds.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

static Static<Value> adServe;

void ServerAds::Initialize(const Value& rules) {
  const bool isValid = rules.IsMap() && (rules["set"].IsMap() || rules["set"].IsNone());  // without a "set", no adverts are shown
  // Invalid rules are only logged; those from an earlier response stay in force.
  if (isValid) adServe = rules;
  else LogError("Unable to Parse AdServe JSON: " + WriteJson(rules));
}

static const char* RuleOf(eGameMode mode) {
  switch (mode) {
    case eGameMode::Challenge: return "showAdsChallenges";
    case eGameMode::Versus: return "showAdsVersus";
    case eGameMode::Mission: return "showAdsMissions";
    case eGameMode::SpecialEvent:
    case eGameMode::LeaderboardEvent:
    case eGameMode::LadderEvent: return "showAdsSeriesEvents";
    case eGameMode::ChainEvent: return "showAdsChainEvents";
    default: return "";
  }
}

bool ServerAds::CanShowAd(eGameMode mode, float elapsedTime) {
  const Value& rules = adServe["set"];
  const bool isNewPlayer = !Storage::User().TutorialData().IsTutorialCompleted(Tutorial::EndlessTakedown);
  if (adServe["enabled"].AsLong() != 1 || isNewPlayer) return false;
  // With minSecondsBetweenAds at 90, 60 s is refused, while 90 s goes on to the rule of the mode.
  // 0 skips the wait.
  if (elapsedTime > 0 && elapsedTime < rules["minSecondsBetweenAds"].AsFloat()) return false;
  return rules[RuleOf(mode)].AsLong() == 1;
}
