#include <algorithm>
#include "core/UnbiasedTime.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/Notifications.h"
#include "game/data/sheets/common/Settings.h"
#include "game/data/sheets/common/UserReturnedRewards.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/services/DNotifications.h"

static constexpr int64_t hour = 3600 * engine::Clock::TicksPerSecond;

static auto& NotificationRows() { return Data_Common::Notifications(); }
static int64_t TicksUntil(int64_t time) { return time - UnbiasedTime::Now(); }

void DNotifications::ScheduleNow() {
  ScheduleReengagement();
  ScheduleRepairs();
  ScheduleCases();
  ScheduleChallengeEnd();
  ScheduleMissions();
  ScheduleHeroEvents();
}

void DNotifications::ScheduleReengagement() {
  for (const int day : Data_Common::Settings().Globals()->reengagementDays) ProcessReengagementDay(day);
}

// Schedules the notification that players get after `day` days without playing. Its subject: on day 1, a car that can be upgraded;
// on some days, a free case; otherwise, a general text.
void DNotifications::ProcessReengagementDay(int day) {
  const int64_t delay = day * 24 * hour;
  const std::string number = std::to_string(day);

  if (day == 1 && Garage().IsAnyCarUpgradeableAndCanAfford())
    return NotificationRows().reengageUpgrade()->Schedule("reengageUpgrade", delay);

  for (const auto reward : Data_Common::UserReturnedRewards()) {
    if (reward->daysAway != day || !reward->DCase()) continue;
    return NotificationRows().reengageFreeCase()->Schedule("case_free" + number, delay, {reward->DCase()->GetCopyText()});
  }

  const std::string key = "reengageGeneric" + number;
  const std::string rowID = key + (day == 1 ? "Day" : "Days");  // such as "reengageGeneric3Days"
  if (const auto row = NotificationRows().Item(rowID)) row->Schedule(key, delay);
}

void DNotifications::ScheduleRepairs() {
  int64_t longestRepair = 0;
  for (const auto& [guid, car] : Garage().StoredCars()) longestRepair = std::max(longestRepair, car->TimeToRepair());
  if (longestRepair > hour)  // shorter repairs aren't worth a notification
    NotificationRows().carRepairs()->Schedule("car_repairs", longestRepair);
}

// Schedules a notification for the time when the case that is being opened is ready. If no case is being opened, reminds the player
// of the unopened cases.
void DNotifications::ScheduleCases() {
  const UserCaseData& cases = Cases();
  for (int slot = 0; slot < UserCaseData::CaseSlotsMax; ++slot) {
    const bool isBeingOpened = cases.IsSlotFilled(slot) && cases.IsSlotActive(slot);
    if (!isBeingOpened) continue;
    const int64_t delay = TicksUntil(cases.GetTimeWhenSlotClaimable(slot));
    return NotificationRows().caseReady()->Schedule("cases_slot_" + std::to_string(slot), delay);
  }
  if (cases.NumberOfFilledSlots()) NotificationRows().caseForgotToActivate()->ScheduleAfterOwnDelay("case_forgot_to_activate");
}

// Schedules a notification for one hour before the next challenge ends.
void DNotifications::ScheduleChallengeEnd() {
  engine::Shared<ChallengeInfo> next;
  for (const auto challenge : Data_Gameplay::Challenges()) {
    const auto info = Progress().GetChallengeInfo(challenge);
    if (!info || TicksUntil(info->TimeExpires()) <= hour) continue;
    if (!next || info->TimeExpires() < next->TimeExpires()) next = info;
  }
  if (!next) return;

  // The text is "There's {0} {1} left on {2}!", such as "There's 1 hour left on Daily Distance!".
  NotificationRows().challengeExpires()->Schedule("challenge_expires_" + next->ID(), TicksUntil(next->TimeExpires()) - hour,
      {"1", UICopy::General_Time_Hour()->copy(), next->GameMode()->NameSplit()});
}

void DNotifications::ScheduleMissions() {
  constexpr int maxMissions = 4;  // players with more missions than this have enough to do, and get no notification
  const int64_t delay = TicksUntil(Missions().MissionsRefresh());
  if (delay > 0 && Missions().ActiveMissions() <= maxMissions)
    NotificationRows().missionsAvailable()->Schedule("missions_available", delay);
}

// Announces the next round of each series that the player has joined. (Series are also called hero events.)
void DNotifications::ScheduleHeroEvents() {
  for (const auto series : Data_Series::Series()) {
    const auto info = Progress().GetSpecialEventInfo(series);
    if (!info || !info->HasEnteredEvent()) continue;
    const auto nextRound = std::ranges::find_if(series->rounds, [&](auto round) { return !info->IsRoundAvailable(round); });
    if (nextRound == series->rounds.end()) continue;
    const int64_t delay = TicksUntil(info->GetTimeRoundIsActive(*nextRound));
    NotificationRows().heroEventChapterUnlocked()->Schedule("hero_" + info->ID() + "_chapter_unlocked", delay);
  }
}
