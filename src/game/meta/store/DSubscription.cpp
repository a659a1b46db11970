/*
 * Keeps the claim state of a subscription as the server reports it, and derives from it whether
 * there is still gold to claim.
 */
#include "game/meta/store/DSubscription.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "core/extensions/TextExtensions.h"

bool DSubscription::IsActive() const {
  const int64_t now = UnbiasedTime::Now();
  const bool isGoldWaiting = !ClaimedToday;
  const bool hasNextPeriod = now < NextClaimTime;
  return now < expiresAt && (isGoldWaiting || hasNextPeriod);
}

void DSubscription::ParseSubscriptionData(const engine::Value& offerData) {
  // Without this field the earlier expiry stays, whereas a missing claimPeriodEnds clears
  // NextClaimTime.
  if (offerData.Has("expires")) expiresAt = DateTimeHelpers::UnixTimeToTicks(offerData["expires"].AsLong());
  NextClaimTime = offerData.Has("claimPeriodEnds") ? DateTimeHelpers::UnixTimeToTicks(offerData["claimPeriodEnds"].AsLong()) : 0;
  if (!offerData["claimPeriodID"].IsNone())
    currentDay = Norv::Extensions::ParseNumber<int>(offerData["claimPeriodID"].ToText()).value_or(0);
  ClaimedToday = offerData["claimedThisPeriod"].AsLong() == 1;
  // With the time cleared, SetAlreadyClaimed makes IsActive false at once, even if expiresAt still
  // lies ahead.
  if (!ClaimedToday && expiresAt > 0 && NextClaimTime > expiresAt) NextClaimTime = 0;  // there is no further claim period
}

void DSubscription::ResetData() {
  expiresAt = NextClaimTime = 0;
  ClaimedToday = true;  // there is nothing to claim
  if (iap) iap->SetIsPurchased(false);
}
