/*
 * Shows rewarded videos and interstitials, and reports their outcome to whoever asked for them.
 * The static functions pass each call to the instance or the ad network. Show keeps one request
 * with its kind and placement, and the network's events, which arrive later, are answered through
 * the callbacks of that request.
 */
#include "game/services/AdsManager.h"
#include <algorithm>
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/external/ServiceKeys.h"

using namespace engine;

REGISTER(AdsManager);

void AdsManager::Init() {
  const Ref<AdsManager> manager = Instance();
  // Only the first call starts the network, so consent and age are read once, at that moment.
  if (!manager || manager->isInitialized) return;
  manager->isInitialized = true;
  AdNetwork& network = AdNetwork::Instance();
  network.Start(ServiceKey("adNetworkAppKey"), UserSettingsData::GDPR_HasConsented() && Storage::User().IsAdult(), *manager);
  network.LoadInterstitial();
}

bool AdsManager::IsSupersonicRewardReady() { return AdNetwork::Instance().IsReady(AdNetwork::Kind::RewardedVideo); }
void AdsManager::LoadInterstitial() { AdNetwork::Instance().LoadInterstitial(); }
void AdsManager::SetUserAge(int years) { AdNetwork::Instance().SetUserAge(years); }

void AdsManager::ShowSupersonicReward(Request request, const std::string& placement) {
  if (const Ref<AdsManager> manager = Instance()) manager->Show(AdNetwork::Kind::RewardedVideo, std::move(request), placement);
}

void AdsManager::ShowInterstitial(Request request, const std::string& placement) {
  if (const Ref<AdsManager> manager = Instance()) manager->Show(AdNetwork::Kind::Interstitial, std::move(request), placement);
}

void AdsManager::Show(AdNetwork::Kind kind, Request request, const std::string& placement) {
  // The caller gets this call without a preceding true, and the stored request stays as it was.
  if (!AdNetwork::Instance().IsReady(kind)) return request.onVisibilityChanged(false);  // no advert is available
  // These three are set before the network shows the advert, since the event handlers read them.
  current = std::move(request);
  currentKind = kind;
  currentPlacement = placement;
  AdNetwork::Instance().Show(kind, placement);
}

// ---- pauses of the preloading, during races and while the game is in the background

void AdsManager::PauseAdBuffering(bool isPaused) {
  if (const Ref<AdsManager> manager = Instance()) manager->isPausedByRace = isPaused;
  AdNetwork::Instance().Pause(isPaused);
}

void AdsManager::AtFocus(bool hasFocus) {
  // During a race pause, focus changes are ignored; otherwise a return to the game in mid-race
  // would resume the preloading.
  if (!isPausedByRace) AdNetwork::Instance().Pause(!hasFocus);
}

// ---- events of the ad network

static void CountAd() { Analytics::Utilities::ADS.Add(1); }  // counts the adverts that the player has watched

void AdsManager::AtAdOpened(AdNetwork::Kind) { current.onVisibilityChanged(true); }

void AdsManager::AtAdStarted() {
  const char* type = currentKind == AdNetwork::Kind::RewardedVideo ? "Reward_Video" : "Interstitial";
  Data_Common::Tracking().Event_Ads()->LogEvent({.action = {type}, .label = {currentPlacement}});
}

void AdsManager::AtAdRewarded(int amount) {
  CountAd();
  // A reported amount of 0 or less still gives a reward of 1.
  current.onCompleted(std::max(amount, 1));
}

void AdsManager::AtAdClosed(AdNetwork::Kind kind) {
  // A rewarded video completes in AtAdRewarded, so closing it only reports that it is gone. An
  // interstitial has no reward, so its closing counts the advert and completes the request.
  if (kind == AdNetwork::Kind::RewardedVideo) return current.onVisibilityChanged(false);
  CountAd();
  current.onCompleted(/*reward=*/0);
}

void AdsManager::AtAdFailed(AdNetwork::Kind, int error) { current.onError(error); }

// ---- not called by the game yet

bool AdsManager::IsSupersonicInterstitialReady() { return AdNetwork::Instance().IsReady(AdNetwork::Kind::Interstitial); }
