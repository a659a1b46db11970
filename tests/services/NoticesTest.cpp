/*
 * Checks which notifications are scheduled, with which texts and delays, how the banner shows them
 * and how a popup asks for permission. Notices and the fixtures built on it install a recording
 * centre; the tests then prepare challenges, cars, series or cases and trigger the scheduling
 * through DNotifications, a loss of focus or a kind of notification itself. Results are read from
 * the centre's entries or from its summary, a text of titles and delays in hours. Whatever a
 * notification depends on must be in place before it is scheduled.
 */
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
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
  // The centre already exists here, since members are initialized before the constructor's body.
  // It must be installed before a test schedules anything.
  Notices() { NotificationCentre::SetInstance(center); }
  std::shared_ptr<RecordingCentre> center = std::make_shared<RecordingCentre>();
};

TEST_F(Notices, AreScheduledWhileThePlayerIsAway) {
  const auto game = world::Make<::Main>();
  SignIn();
  game->AtFocus(false);
  // The notifications appear after 3, 7, 14 and 30 days, as set by reengagementDays. The summary has their delays in hours.
  const auto entry = [](const char* title, int days) { return std::string(title) + " " + std::to_string(24 * days) + "; "; };
  // The four entries must follow each other directly, with 72, 168, 336 and 720 hours. Other
  // notifications may surround them.
  EXPECT_THAT(center->Summary(),
      testing::HasSubstr(entry("Free case available!", 3) + entry("Where did you go?", 7) + entry("Free case available!", 14) +
          entry("Free case available!", 30)));
  // Coming back to the game withdraws everything that was scheduled for the absence.
  game->AtFocus(true);
  EXPECT_EQ(center->Summary(), "");
}

TEST_F(Notices, CanBeSwitchedOff) {
  const auto game = world::Make<::Main>();
  SignIn();
  // Must precede the loss of focus, which does the scheduling.
  UserSettingsData::SetNotifications(false);
  game->AtFocus(false);
  EXPECT_EQ(center->Summary(), "");
}

static int64_t Now() { return DateTimeHelpers::TicksToUnixTime(UnbiasedTime::Now()); }  // in Unix seconds

// Gives the player a challenge that ends in `hours` hours. A minute is added, since remaining hours are rounded down.
static void AddChallenge(Row<DChallenge> row, int hours) {
  // For 2 hours the end is 7260 s away. A few seconds may pass before the delay is calculated, and
  // it still counts as 2 full hours.
  const int64_t end = Now() + hours * 3600 + 60;
  const auto challenge = MakeShared<ChallengeInfo>(row);
  // The round began a minute ago, so it is running, and the next one starts as soon as it ends.
  challenge->ParseServerData(
      Value::Map{{"currentRound", Value::Map{{"eventStart", Now() - 60}, {"eventEnd", end}, {"nextRound", end}}}});
  Storage::User().ProgressData().AddEventInfo(challenge);
}

// The notification appears an hour before the end of the challenge, and says so.
TEST_F(Notices, AreInThePlayersLanguage) {
  // Must be set before scheduling, because the centre receives the finished text.
  DCopy::SetLanguage(DCopy::eLanguage::de);
  AddChallenge(Data_Gameplay::Challenges().Daily_Distance(), 2);
  DNotifications::ScheduleNow();
  // Searches the entries by their channel; each entry is a pair whose second part holds the
  // notification and its delay.
  const auto found =
      std::ranges::find(center->scheduled, "challenges", [](auto& entry) { return entry.second.notification.channel; });
  ASSERT_TRUE(found != center->scheduled.end());
  EXPECT_THAT(found->second.notification.message, testing::StartsWith("Noch 1 Stunde bei "));
}

TEST_F(Notices, AnnounceTheNextEndOfAChallenge) {
  constexpr int firstEnd = 5, secondEnd = 9;  // hours from now
  // Any other challenge with an earlier end would change the announced time.
  Storage::User().ProgressData().ClearCachedChallenges();
  // The later end is added first, so simply taking the first challenge would announce 8 hours
  // instead of 4.
  AddChallenge(Data_Gameplay::Challenges().Daily_Distance(), secondEnd);
  AddChallenge(Data_Gameplay::Challenges().Daily_Takedown(), firstEnd);
  DNotifications::ScheduleNow();
  constexpr int hoursUntilNotification = firstEnd - 1;
  // The blank and the semicolon enclose the whole number; otherwise 14 or 24 would match as well.
  EXPECT_THAT(center->Summary(), testing::HasSubstr(" " + std::to_string(hoursUntilNotification) + ";"));
}

TEST_F(Notices, AnnounceTheEndOfTheLastRepair) {
  constexpr int firstRepair = 2, lastRepair = 7;  // hours from now
  SignIn();
  UserGarageData& garage = Storage::User().GarageData();
  // The car with the longer repair comes first, so simply taking the last car would announce 2
  // hours instead of 7.
  for (auto [model, hours] :
      {std::pair<Row<DCar>, int>{Data_Cars::car().civic(), lastRepair}, {Data_Cars::car().gtx(), firstRepair}}) {
    // The car must have arrived in the garage before the next statement can look it up and damage
    // it.
    AwaitSuccess([&](auto done) { garage.AddCar(model, done); });
    garage.GetTypeOfCarFromGarage(model, LoanedCars::Exclude)
        ->ParseCarDamage(Value::Map{{"damage", 1}, {"next", Now() + hours * 3600 + 60}, {"changeInterval", 1}});
  }
  DNotifications::ScheduleNow();
  EXPECT_THAT(center->Summary(), testing::HasSubstr("All cars repaired " + std::to_string(lastRepair) + ";"));
}

TEST_F(Notices, AnnounceTheNextChapterOfAJoinedSeries) {
  // Chapters take five days and the first began a day ago, so the next is due in four days, or
  // 345,600 s. The comparison below allows a minute for the time that passes until scheduling.
  constexpr int64_t day = 86400, chapterLength = 5 * day;
  const int64_t now = Now();
  const auto series = MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0));
  Storage::User().ProgressData().AddEventInfo(series);
  Storage::User().GarageData().ParseCar("lent", ReadJson(R"({"name": "civic"})"));
  // The pass without a car comes first, so it can't find a notification left by the pass in which
  // the player has joined.
  for (const char* car : {"", "lent"}) {  // joining a series lends the player its car
    series->ParseServerData(
        Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day}, {"roundLength", chapterLength}, {"carID", car}});
    DNotifications::ScheduleNow();
    // The series began a day ago.
    const bool isAnnounced = std::ranges::any_of(
        center->scheduled, [](auto& entry) { return std::abs(entry.second.delay - double(chapterLength - day)) < 60; });
    const bool hasJoined = *car != 0;
    EXPECT_EQ(isAnnounced, hasJoined);
  }
}

// The player has won a rare case, which waits in a slot.
struct CaseNotices : Notices {
  UserCaseData& cases = Storage::User().CaseData();

  CaseNotices() {
    SignIn();
    // The order matters: the case must be pending before GetNextPendingSlotCase can return it for
    // the slot. Each step waits until the previous one has succeeded.
    AwaitSuccess([&](auto done) { cases.SetCaseAsPending(eCaseType::Rare, done); });
    AwaitSuccess([&](auto done) { cases.SetCaseInSlot(cases.GetNextPendingSlotCase(), done); });
  }
};

TEST_F(CaseNotices, RemindOfCasesThatArentBeingOpened) {
  DNotifications::ScheduleNow();
  EXPECT_THAT(center->Summary(), testing::HasSubstr("Cases waiting..."));
}

TEST_F(CaseNotices, AnnounceWhenACaseIsReady) {
  // Slot 0 holds the case from the constructor. Activating it starts the opening, so the reminder
  // of waiting cases gives way to an announced time.
  AwaitSuccess([&](auto done) { cases.ActivateCaseSlot(0, done); });
  DNotifications::ScheduleNow();
  EXPECT_THAT(center->Summary(), testing::HasSubstr("Your case is ready! 6;")) << "a rare case takes six hours to open";
}

// There is one notification about all repairs, but one for each key about chapters (DNotifications::allowsDuplicates).
TEST_F(Notices, ReplaceOthersOfTheSameKindOrKey) {
  auto& kinds = Data_Common::Notifications();
  // In ticks, which a kind's Schedule expects; the centre itself counts delays in seconds.
  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  kinds.carRepairs()->Schedule("one", hour);
  kinds.carRepairs()->Schedule("other", 2 * hour);
  kinds.heroEventChapterUnlocked()->Schedule("a", 3 * hour);
  kinds.heroEventChapterUnlocked()->Schedule("b", 4 * hour);
  // Replaces the chapter "a" that was due after 3 hours, while "b" stays at 4. Of the repairs only
  // the second call is left, although its key differs.
  kinds.heroEventChapterUnlocked()->Schedule("a", 5 * hour);
  EXPECT_EQ(center->Summary(), "All cars repaired 2; Hero Chapter unlocked! 4; Hero Chapter unlocked! 5; ");
}

TEST_F(Notices, AppearSoonIfTheyAreOverdue) {
  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  // The negative delay stands for a time that passed an hour ago.
  Data_Common::Notifications().carRepairs()->Schedule("overdue", -hour);
  EXPECT_GT(center->scheduled[center->lastId].delay, 1);  // s; due at once, but with a short delay
}

// Tests the banner that replaces the device's notifications.
TEST_F(Interface, NoticesThatAreDueSlideIntoTheWindow) {
  // Searches again at each call, since the banner appears and disappears during the test.
  const auto banner = [&] { return screens->Canvas()->object->FindDescendant("NoticeBanner"); };
  NotificationCentre::Instance().Schedule({"Hello", "There", "default"}, 2);
  world::Play(1);
  EXPECT_FALSE(banner());
  // Moves the clock past the due time, 2 s after scheduling, without playing the seconds between.
  Clock::SetUtcTicks(Clock::UtcTicks() + 3 * Clock::TicksPerSecond);
  world::Play(1);
  ASSERT_TRUE(banner());
  EXPECT_THAT(Texts(banner()), testing::ElementsAre("Hello", "There"));
  // Long enough for the banner to leave by itself.
  world::Play(7);
  EXPECT_FALSE(banner());
}

// The popup that asks new players to allow notifications, and offers gold for that.
struct ConsentPopup : Notices {
  using Popup = UI::Popups::TutorialNotificationPopup;
  static constexpr int reward = 20;  // gold

  ConsentPopup() {
    world::Make<::Main>();
    SignIn();
    // Read after signing in, so gold that comes with the account isn't mistaken for the reward.
    previousGold = Storage::User().Gold();
  }
  static Ref<Popup> Open() {
    const Ref<Popup> popup = Popup::ShowTutorialNotificationPopup({});
    world::Play(1);
    return popup;
  }
  static bool OffersGold(const Ref<Popup>& popup) { return std::ranges::count(Texts(popup->object), std::to_string(reward)) > 0; }
  // Plays on long enough for the popup to react and to close, so finding it open afterwards means
  // that it was meant to stay.
  static void Confirm(const Ref<Popup>& popup) {
    popup->OnConfirmPressed();
    world::Play(8);
  }
  int previousGold = 0;
};

TEST_F(ConsentPopup, StaysOpenIfTheDeviceForbidsNotifications) {
  center->isAllowed = false;
  const Ref<Popup> popup = Open();
  Confirm(popup);
  EXPECT_TRUE(popup) << "the player can't try again";
  EXPECT_FALSE(UserSettingsData::PushNotifications());
  EXPECT_EQ(Storage::User().Gold(), previousGold);
}

TEST_F(ConsentPopup, RewardsTheFirstConsentWithGold) {
  // In the second pass the consent has already been given: no gold is offered, and the total stays
  // at one reward above the previous gold.
  for (const bool isFirst : {true, false}) {
    const Ref<Popup> popup = Open();
    EXPECT_EQ(OffersGold(popup), isFirst);
    Confirm(popup);
    // The reference becomes empty once the popup has been destroyed.
    EXPECT_TRUE(world::Await([&] { return !popup; }));
    EXPECT_TRUE(UserSettingsData::PushNotifications());
    EXPECT_EQ(Storage::User().Gold(), previousGold + reward);
  }
}
