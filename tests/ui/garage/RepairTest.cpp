/*
 * Opens the garage popup and the rush repair popup for damaged cars, and checks the offer's price,
 * the time a video saves, the sign over a wreck and the condition bar. A test sets the damage and
 * the repair time per percent first, then opens a popup and lets frames pass. Where the damage has
 * to fall by itself, the server's time must be set beforehand. The tests of FirstGarage cover free
 * repairs, which open a conversation instead of an offer.
 */
#include "core/UnbiasedTime.h"
#include "tests/ui/garage/Garages.h"
#include "ui/garage/GarageRushPopup.h"

using namespace engine;
using namespace world;

namespace {

// Damaged cars repair themselves over time. Players can pay or watch a video to speed this up.
struct Repair : Garages {
  // Gives the popup a second to open, then returns whichever popup is current, so a caller must
  // close an earlier offer before it asks for the next.
  Ref<UIPopupBase> OfferRepair(const std::string& car) {
    GarageRushPopup::ShowRushRepairPopup(OwnCar(car), /*popupClosedCallback=*/{});
    Play(1);
    return popups->CurrentPopup();
  }

  // Pretends that the server has sent its time, without which repairs don't progress.
  static void SyncTime() {
    // Starting from a fixed moment makes the test independent of the time at which it runs.
    Clock::SetUtcTicks(Clock::UnixEpoch);
    UnbiasedTime::HasSyncedServerTime = true;
  }

  // Searches below RepairInfo, so that a part of the same name elsewhere in the popup isn't picked
  // up. The part must exist, but may be inactive.
  static SceneObject& ConditionPart(GarageCarPopup& garage, const char* part) {
    return *garage.object->FindDescendant("RepairInfo")->FindDescendant(part);
  }
};

}  // namespace

TEST_F(Repair, AWreckIsRepairedBeforeItRaces) {
  AddWreck("escort");
  const auto garage = OpenCar("escort", {.allowRace = true});
  const Color barColor = ConditionPart(*garage, "BarFill").Get<Image>()->GetColor();
  // Red must be more than twice as strong as green: with a red of .9, a green of .45 or more
  // fails.
  EXPECT_GT(barColor.r, barColor.g * 2) << "the bar isn't red";
  TapOn(*garage, "ButtonRace");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Rush));
  EXPECT_THAT(carsTakenToRace, testing::IsEmpty());
}

TEST_F(Repair, AnOfferShowsTheRemainingTimeAndThePrice) {
  // 60 % at 600 seconds per percent makes 36,000 seconds, a repair of ten hours.
  AddCar("escort", {.damage = 60, .secondsPerPercent = 600});
  const auto offer = OfferRepair("escort");
  const auto time = testing::_;     // any text
  const std::string price = "168";  // cash for 60 % damage, by RepairCosts.tsv
  EXPECT_THAT(Texts(offer->object), testing::ElementsAre("Speed Up", "Repaired in", time, "Repair", price));
}

TEST_F(Repair, AVideoSavesNoMoreTimeThanIsLeft) {
  const struct {
    const char* duration;
    GarageCarState car;
    bool showsSavedTime;  // a video saves at least half an hour
  } repairs[] = {
      {.duration = "10 hours", .car = {.damage = 60, .secondsPerPercent = 600}, .showsSavedTime = true},
      {.duration = "2 minutes", .car = {.damage = 2, .secondsPerPercent = 60}, .showsSavedTime = false},
  };
  // The first repair takes 60 * 600 = 36,000 seconds, far more than a video's half hour. The
  // second takes 2 * 60 = 120 seconds, so a video can't save its full time.
  for (const auto& [duration, car, showsSavedTime] : repairs) {
    AddCar("escort", car);
    const auto offer = OfferRepair("escort");
    EXPECT_EQ(offer->object->FindDescendant("Less")->IsSwitchedOn(), showsSavedTime) << "a repair of " << duration;
    Close(*offer);
  }
}

TEST_F(Repair, TheSignOverAWreckDisappearsOnceItCanBeDriven) {
  SyncTime();
  // At one percent per minute, the damage reaches 75 % after 60 seconds and 74 % after 120, so the
  // 140 seconds below leave some time to spare.
  AddCar("escort", {.damage = 76, .secondsPerPercent = 60});
  const auto garage = OpenCar("escort");
  EXPECT_TRUE(WreckSign(*garage)->IsActive());
  Frames(700, .2);  // 140 s, in long frames: the damage falls to 74 %. Cars can be driven below 75 %.
  EXPECT_FALSE(WreckSign(*garage)->IsActive());
}

TEST_F(Repair, TheConditionBarFlashesWhenARepairIsFinished) {
  SyncTime();
  AddCar("escort", {.damage = 1, .secondsPerPercent = 60});
  const auto garage = OpenCar("escort");
  for (const char* part : {"RepairButton", "TimerText"}) EXPECT_TRUE(ConditionPart(*garage, part).IsActive()) << part;

  // The effect is switched off again by the end, so a single check after the loop would miss it.
  // The repair takes 60 of the 70 seconds, which leaves ten for the flash.
  bool hasFlashed = false;
  for (int frame = 0; frame < 700; ++frame) {  // 70 s, in long frames
    Frames(1, .1);
    hasFlashed |= ConditionPart(*garage, "RepairedFx").IsActive();
  }
  EXPECT_TRUE(hasFlashed);
  for (const char* part : {"RepairButton", "TimerText", "RepairedFx"})
    EXPECT_FALSE(ConditionPart(*garage, part).IsActive()) << part;
}

TEST_F(FirstGarage, RepairsAreFree) {
  AddWreck("escort");
  GarageRushPopup::ShowRushRepairPopup(OwnCar("escort"), /*popupClosedCallback=*/{});
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Rush));
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation)) << "the player isn't told that it is free";
}

TEST_F(FirstGarage, RepairsAreFreeDuringAnotherConversation) {
  SignIn();
  AddWreck("escort");
  bool isAnswered = false;
  const auto repair = [&] {
    GarageRushPopup::ShowRushRepairPopup(OwnCar("escort"), {screens.Get(), [&](Ref<UIPopupBase>) { isAnswered = true; }});
  };
  repair();  // opens a conversation, which stays open
  // Both repairs set the same flag. It must still be false here, or the last check would say
  // nothing about the second repair.
  EXPECT_FALSE(isAnswered);
  repair();
  EXPECT_TRUE(Await([&] { return isAnswered; })) << "the second repair waits for a conversation that never opens";
}
