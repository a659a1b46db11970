#include "core/UnbiasedTime.h"
#include "core/extensions/CoreExtensions.h"
#include "game/boot/Main.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Notifications.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/DNotifications.h"
#include "tests/RecordingCentre.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/account/TutorialNotificationPopup.h"

using namespace engine;

struct Notices : Interface {
  Notices() { NotificationCentre::SetInstance(centre); }
  std::shared_ptr<RecordingCentre> centre = std::make_shared<RecordingCentre>();
};

TEST_F(Notices, AreScheduledWhileThePlayerIsAway) {
  const auto game = world::Make<::Main>();
  SignIn();
  game->AtFocus(false);
  // The notices appear after 3, 7, 14 and 30 days, as set by reengagementDays. The summary lists these times in hours.
  EXPECT_THAT(centre->Summary(),
      testing::HasSubstr("Free case available! 72; Where did you go? 168; Free case available! 336; Free case available! 720;"));
  game->AtFocus(true);
  EXPECT_EQ(centre->Summary(), "");
  UserSettingsData::SetNotifications(false);
  game->AtFocus(false);
  EXPECT_EQ(centre->Summary(), "");
}

TEST_F(Notices, AreInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  const auto daily = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Daily_Distance());
  const int64_t now = DateTimeHelpers::TicksToUnixTime(UnbiasedTime::Now());
  daily->ParseServerData(
      Value::Map{{"currentRound", Value::Map{{"eventStart", now - 60}, {"eventEnd", now + 7200}, {"nextRound", now + 7200}}}});
  Storage::User().ProgressData().AddEventInfo(daily);
  DNotifications::ScheduleNow();
  const auto found =
      std::ranges::find(centre->scheduled, "challenges", [](auto& entry) { return entry.second.notification.channel; });
  ASSERT_TRUE(found != centre->scheduled.end());
  EXPECT_THAT(found->second.notification.message, testing::StartsWith("Noch 1 Stunde bei "));
}

// The notice for a challenge comes one hour before its end. A minute is added to all times, since they are rounded down.
TEST_F(Notices, AnnounceTheNextEndOfAChallengeAndTheLastRepair) {
  SignIn();
  const int64_t now = DateTimeHelpers::TicksToUnixTime(UnbiasedTime::Now());
  auto& challenges = Data_Gameplay::Challenges();
  Storage::User().ProgressData().ClearCachedChallenges();
  for (auto [row, hours] : {std::pair<Row<DChallenge>, int>{challenges.Daily_Distance(), 9}, {challenges.Daily_Takedown(), 5}}) {
    const auto daily = MakeShared<ChallengeInfo>(row);
    daily->ParseServerData(
        Value::Map{{"currentRound", Value::Map{{"eventStart", now - 60}, {"eventEnd", now + hours * 3600 + 60}}}});
    Storage::User().ProgressData().AddEventInfo(daily);
  }
  UserGarageData& garage = Storage::User().GarageData();
  for (auto [model, hours] : {std::pair<Row<DCar>, int>{Data_Cars::car().civic(), 7}, {Data_Cars::car().gtx(), 2}}) {
    AwaitSuccess([&](auto done) { garage.AddCar(model, done); });
    garage.GetTypeOfCarFromGarage(model, LoanedCars::Exclude)
        ->ParseCarDamage(Value::Map{{"damage", 1}, {"next", now + hours * 3600 + 60}, {"changeInterval", 1}});
  }
  DNotifications::ScheduleNow();
  EXPECT_THAT(centre->Summary(), testing::AllOf(testing::HasSubstr("All cars repaired 7;"), testing::HasSubstr(" 4;")));
}

TEST_F(Notices, AnnounceTheNextChapterOfAJoinedSeries) {
  constexpr int64_t day = 86400;
  const int64_t now = DateTimeHelpers::TicksToUnixTime(UnbiasedTime::Now());
  const auto series = MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0));
  Storage::User().ProgressData().AddEventInfo(series);
  Storage::User().GarageData().ParseCar("lent", ReadJson(R"({"name": "civic"})"));
  for (const char* car : {"", "lent"}) {  // joining a series lends the player its car
    series->ParseServerData(
        Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day}, {"roundLength", 5 * day}, {"carID", car}});
    DNotifications::ScheduleNow();
    const bool isAnnounced = std::ranges::any_of(
        centre->scheduled, [](auto& entry) { return std::lround(entry.second.delay / 3600) == 96; });  // a day before the chapter
    EXPECT_EQ(isAnnounced, *car != 0) << "only players who have the car of the series have joined it";
  }
}

TEST_F(Notices, AnnounceForgottenAndReadyCases) {
  SignIn();
  UserCaseData& cases = Storage::User().CaseData();
  AwaitSuccess([&](auto done) { cases.SetCaseAsPending(eCaseType::Rare, done); });
  AwaitSuccess([&](auto done) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), done); });
  DNotifications::ScheduleNow();
  EXPECT_THAT(centre->Summary(), testing::HasSubstr("Cases waiting..."));
  centre->CancelAll();
  AwaitSuccess([&](auto done) { cases.ActivateCaseSlot(0, done); });
  DNotifications::ScheduleNow();
  EXPECT_THAT(centre->Summary(), testing::HasSubstr("Your case is ready! 6;"));
}

TEST_F(Notices, ReplaceOthersOfTheSameKindOrKey) {
  auto& kinds = Data_Common::Notifications();
  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  kinds.carRepairs()->Schedule("one", hour);
  kinds.carRepairs()->Schedule("other", 2 * hour);
  kinds.heroEventChapterUnlocked()->Schedule("a", 3 * hour);
  kinds.heroEventChapterUnlocked()->Schedule("b", 4 * hour);
  kinds.heroEventChapterUnlocked()->Schedule("a", 5 * hour);
  EXPECT_EQ(centre->Summary(), "All cars repaired 2; Hero Chapter unlocked! 4; Hero Chapter unlocked! 5; ");
  kinds.carRepairs()->Schedule("late", -hour);
  EXPECT_GT(centre->scheduled[centre->last].delay, 1);  // s; due at once, but with a short delay
}

// Tests the banner that replaces the device's notifications.
TEST_F(Interface, NoticesThatAreDueSlideIntoTheWindow) {
  const auto banner = [&] { return screens->Canvas()->object->FindDescendant("NoticeBanner"); };
  NotificationCentre::Instance().Schedule({"Hello", "There", "default"}, 2);
  world::Play(1);
  EXPECT_FALSE(banner());
  Clock::SetUtcTicks(Clock::UtcTicks() + 3 * Clock::TicksPerSecond);
  world::Play(1);
  ASSERT_TRUE(banner());
  EXPECT_THAT(Texts(banner()), testing::ElementsAre("Hello", "There"));
  world::Play(7);
  EXPECT_FALSE(banner());
}

TEST_F(Notices, TheFirstConsentIsRewardedWithGold) {
  world::Make<::Main>();
  SignIn();
  const int before = Storage::User().Gold();
  bool offersGold = false;
  const auto answer = [&](bool isAllowed) {
    centre->isAllowed = isAllowed;
    const auto popup = UI::Popups::TutorialNotificationPopup::ShowTutorialNotificationPopup({});
    world::Play(1);
    offersGold = std::ranges::count(Texts(popup->object), "20") > 0;
    popup->OnConfirmPressed();
    world::Play(8);
    return isAllowed ? world::Await([&] { return !popup; }) : !popup;
  };
  EXPECT_FALSE(answer(false));  // the device's settings forbid it; the player may try again
  UIPopupManager::CloseAllActivePopups();
  EXPECT_FALSE(UserSettingsData::PushNotifications());
  Storage::Delete("notifMessage");
  EXPECT_TRUE(answer(true));
  EXPECT_TRUE(offersGold);
  EXPECT_TRUE(UserSettingsData::PushNotifications());
  EXPECT_EQ(Storage::User().Gold(), before + 20);
  EXPECT_TRUE(answer(true));
  EXPECT_FALSE(offersGold);
  EXPECT_EQ(Storage::User().Gold(), before + 20);
}
