// Which cars may enter an event, and how much garage power it needs.
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/framework/UIColors.h"
#include "ui/events/CarRestrictionInfoPanel.h"
#include "ui/events/CarRestrictionsCalendarPopup.h"

using namespace engine;

namespace {

TEST_F(EventsTab, CardAndHeaderShowWhetherACarIsLent) {
  const struct {
    const char* id;
    bool lends;
  } events[] = {{"HeroEscort", true}, {"VorlanEasy", true}, {"Daily_Takedown", false}};
  for (const auto& [id, lends] : events) {
    Select(id);
    for (const Ref<SceneObject> view : {Find(id)->object, tab->ActivePanel()->object}) {
      const Ref<SceneObject> label = view->FindDescendant("CarRestrictionInfoPanel")->FindDescendant("OpenToAllCarsLabel");
      EXPECT_TRUE(label->IsActive()) << id << " " << view->name;
      EXPECT_EQ(label->Get<TextLabel>()->Text(), lends ? "Loan car" : "Open to all cars") << id << " " << view->name;
    }
  }
}

TEST_F(EventsTab, TheHeaderShowsTheRestrictionsAfterTheName) {
  Select("HeroEscort");
  const auto restrictions = tab->ActivePanel()->object->FindDescendant("CarRestrictionInfoPanel")->Get<CanvasGroup>();
  EXPECT_EQ(restrictions->Alpha(), 0) << "the restrictions are visible at the same time as the name";
  world::Play(2);
  EXPECT_EQ(restrictions->Alpha(), 1);
}

// Server data of a challenge that permits only some cars in each round. restrictions: of the current round and the next ones
static Value RestrictedRounds(const Value::List& restrictions, int currentRound = 0) {
  return Value::Map{{"currentRound", Value::Map{{"eventRoundID", currentRound}, {"restrictions", restrictions}}}};
}

TEST_F(EventsTab, ACardShowsWhichCarsMayEnter) {
  const Card card = Find("Daily_Takedown");
  const struct {
    Value::Map restriction;
    const char* label;
  } cases[] = {
      {.restriction = {{"carTypes", Value::List{"Muscle"}}}, .label = "Muscle"},
      {.restriction = {{"carRarities", Value::List{"Epic"}}}, .label = "Epic"},
      {.restriction = {{"carNames", Value::List{"civic"}}}, .label = "CIVIC"},
  };
  for (auto& [restriction, label] : cases) {
    card->LiveEventData()->ParseServerData(RestrictedRounds({restriction}));
    card->Init(card->LiveEventData());
    EXPECT_THAT(Texts(card->object), testing::Contains(testing::HasSubstr(label)));
  }
}

TEST_F(EventsTab, TheCalendarShowsTheRestrictionsOfAllRounds) {
  const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
  const Value::Map muscleCars{{"carTypes", Value::List{"Muscle"}}}, classicCars{{"carTypes", Value::List{"Classic"}}};
  challenge->ParseServerData(RestrictedRounds({muscleCars, classicCars}));
  const auto calendar = UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(challenge);
  world::Play(1);
  // Players know classic cars as "Custom". "RAMPAGE events" is the title.
  EXPECT_THAT(Texts(calendar->object), testing::IsSupersetOf({"RAMPAGE events", "Ends in", "Round 1", "Custom", "Unlocks in"}));
}

TEST_F(EventsTab, TheOpenCalendarContinuesWithTheNextRound) {
  const Value::List restrictions{Value::Map{{"carTypes", Value::List{"Muscle"}}}};
  const auto endingRound = Event<ChallengeInfo>("Daily_Takedown");
  endingRound->ParseServerData(RestrictedRounds(restrictions, /*currentRound=*/6));
  const auto calendar = UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(endingRound);

  const auto nextRound = MakeShared<ChallengeInfo>(endingRound->GameMode());
  nextRound->ParseServerData(RestrictedRounds(restrictions, /*currentRound=*/7));
  auto& progress = Storage::User().ProgressData();
  progress.RemoveEventInfo(endingRound);
  progress.AddEventInfo(nextRound);
  world::Play(1);
  EXPECT_THAT(Texts(calendar->object), testing::Contains("Current Round 7"));
}

TEST_F(EventsTab, TheRequiredGarageLevelIsShown) {
  const Card card = Find("Daily_Takedown");
  const Shared<LiveEventInfo> event = card->LiveEventData();
  for (const int level : {1, 7}) {
    event->GameMode()->userLevelRequired = level;
    card->Init(event);
    for (const char* part : {"GarageLevelContainer", "GarageLockElement"})
      EXPECT_EQ(card->object->FindDescendant(part)->IsActive(), level > 1) << part;
  }
  EXPECT_EQ(TextOf(card->object, "GarageLevelLabel"), "7");
  Select("Daily_Takedown");
  EXPECT_TRUE(tab->ActivePanel()->object->FindDescendant("UpgradeContainer")->IsActive()) << "no button leads to the upgrades";
}

TEST_F(EventsTab, ALockedChallengeCannotBeEntered) {
  for (int press = 0; press < 3; ++press) Press("Daily_Distance");  // the first press selects the card
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the challenge can be entered without the garage power that it requires";
}

TEST_F(EventsTab, ARequiredModelIsRedOnlyIfThePlayerOwnsNoPermittedCar) {
  const Row<DCar> owned = Data_Cars::car().civic();
  AwaitSuccess([&](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(owned, answer); });
  const eCarType otherType = owned->carType == eCarType::Muscle ? eCarType::Classic : eCarType::Muscle;
  const auto panel = Create<CarRestrictionInfoPanel>("events/restrictions");
  const auto labelColor = [&](const std::vector<eCarType>& types, const std::string& model) {
    const CarRestriction restriction{.carTypes = types, .carIds = {model}};
    panel->SetCarRestriction(restriction, /*garageLevelRequired=*/0);
    panel->ColorRequiredModel(restriction);
    return panel->object->FindDescendant("RequiresSpecificCarLabel")->Get<TextLabel>()->GetColor();
  };
  EXPECT_EQ(labelColor({owned->carType, otherType}, "fordGT"), UIColors::Font_White) << "owns a car of a permitted type";
  EXPECT_EQ(labelColor({otherType}, "fordGT"), UIColors::Font_Red) << "owns neither the model nor the type";
  EXPECT_EQ(labelColor({otherType}, owned->id), UIColors::Font_White) << "owns the model";
  EXPECT_EQ(labelColor({}, "fordGT"), UIColors::Font_Red) << "doesn't own the model";
}

}  // namespace
