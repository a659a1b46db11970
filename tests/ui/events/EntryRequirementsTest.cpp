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

// ---- permitted cars

TEST_F(EventsTab, CardAndPanelShowWhetherTheEventLendsACar) {
  // The same label serves both cases: it stays visible for a loan car and only its text changes.
  const struct {
    const char* id;
    const char* text;
  } events[] = {{"HeroEscort", "Loan car"}, {"VorlanEasy", "Loan car"}, {"Daily_Takedown", "Open to all cars"}};
  for (const auto& [id, text] : events) {
    Select(id);
    // The views are fetched after the selection, because the active panel belongs to the selected
    // event.
    for (const Ref<SceneObject> view : {Find(id)->object, tab->ActivePanel()->object}) {
      // Names the event and the view in each failure, since the checks below are the same for both
      // views.
      SCOPED_TRACE(id + std::string(" on ") + view->name);
      const Ref<SceneObject> label = view->FindDescendant("CarRestrictionInfoPanel")->FindDescendant("OpenToAllCarsLabel");
      EXPECT_TRUE(label->IsActive());
      EXPECT_EQ(label->Get<TextLabel>()->Text(), text);
    }
  }
}

TEST_F(EventsTab, ThePanelShowsTheRestrictionsAfterTheName) {
  Select("HeroEscort");
  const auto restrictions = tab->ActivePanel()->object->FindDescendant("CarRestrictionInfoPanel")->Get<CanvasGroup>();
  // The restrictions are hidden by their alpha and not by deactivating them, so looking at
  // IsActive wouldn't reveal whether the player can see them.
  EXPECT_EQ(restrictions->Alpha(), 0) << "the restrictions are visible at the same time as the name";
  world::Play(2);
  EXPECT_EQ(restrictions->Alpha(), 1);
}

// Returns server data of a challenge that permits only some cars. restrictions: for the current round, then for the next rounds
Value RestrictedRounds(const Value::List& restrictions, int currentRound = 0) {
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
    // The card's own event receives the restriction, and Init then makes the card show it. Each
    // case replaces the restriction of the previous one.
    card->LiveEventData()->ParseServerData(RestrictedRounds({restriction}));
    card->Init(card->LiveEventData());
    EXPECT_THAT(Texts(card->object), testing::Contains(testing::HasSubstr(label)));
  }
}

TEST_F(EventsTab, TheCalendarShowsTheRestrictionsOfAllRounds) {
  const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
  const Value::Map muscleCars{{"carTypes", Value::List{"Muscle"}}};
  const Value::Map classicCars{{"carTypes", Value::List{"Classic"}}};
  // The current round is 0 by default, so the muscle cars belong to round 0 and the classic cars
  // to round 1, which is still locked. That is why both "Ends in" and "Unlocks in" are expected.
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

  // The next round is a new object with the same game mode, not new data for the old object. The
  // calendar was opened with the old object and has to find its successor by itself.
  const auto nextRound = MakeShared<ChallengeInfo>(endingRound->GameMode());
  nextRound->ParseServerData(RestrictedRounds(restrictions, /*currentRound=*/7));
  auto& progress = Storage::User().ProgressData();
  // The old round is removed first, so that the progress data doesn't hold two rounds of the same
  // challenge at once.
  progress.RemoveEventInfo(endingRound);
  progress.AddEventInfo(nextRound);
  world::Play(1);
  EXPECT_THAT(Texts(calendar->object), testing::Contains("Current Round 7"));
}

TEST_F(EventsTab, ARequiredModelIsRedOnlyIfThePlayerOwnsNoPermittedCar) {
  const Row<DCar> ownCar = Data_Cars::car().civic();
  // Waits until the car is in the garage, since the colours below depend on what the player owns.
  AwaitSuccess([&](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(ownCar, answer); });
  const eCarType ownType = ownCar->carType;
  // Differs from the type of the player's car in any case: Classic if that car is a Muscle,
  // otherwise Muscle.
  const eCarType otherType = ownType == eCarType::Muscle ? eCarType::Classic : eCarType::Muscle;
  // The last two cases need a player who owns neither this model nor a car of the other type.
  const std::string otherModel = "fordGT";

  const auto panel = Create<CarRestrictionInfoPanel>("events/restrictions");
  const auto colorOfModel = [&](const std::vector<eCarType>& permittedTypes, const std::string& permittedModel) {
    const CarRestriction restriction{.carTypes = permittedTypes, .carIds = {permittedModel}};
    panel->SetCarRestriction(restriction, /*garageLevelRequired=*/0);
    // The panel gets the restriction first and is coloured afterwards, and the colour is then read
    // from the label of the model.
    panel->ColorRequiredModel(restriction);
    return panel->object->FindDescendant("RequiresSpecificCarLabel")->Get<TextLabel>()->GetColor();
  };
  EXPECT_EQ(colorOfModel({otherType}, ownCar->id), UIColors::Font_White) << "owns the model";
  // One permitted type that the player owns is enough, even if the list also has a type that the
  // player lacks.
  EXPECT_EQ(colorOfModel({ownType, otherType}, otherModel), UIColors::Font_White) << "owns a car of a permitted type";
  EXPECT_EQ(colorOfModel({otherType}, otherModel), UIColors::Font_Red) << "owns neither the model nor the type";
  // An empty list of types doesn't permit every type here: only the model counts, and the player's
  // civic doesn't help.
  EXPECT_EQ(colorOfModel({}, otherModel), UIColors::Font_Red) << "doesn't own the model";
}

// ---- garage power, the player's level

TEST_F(EventsTab, ACardShowsTheRequiredGaragePower) {
  const Card card = Find("Daily_Takedown");
  const Shared<LiveEventInfo> event = card->LiveEventData();
  const auto require = [&](int level) {
    // The required level is part of the game mode and not of the server data, so it is set there
    // directly. The card shows it after another Init.
    event->GameMode()->userLevelRequired = level;
    card->Init(event);
  };
  const auto isShown = [&](const char* part) { return card->object->FindDescendant(part)->IsActive(); };

  // Level 1 excludes nobody, so both the level and the lock stay hidden. With 7, both appear.
  require(1);  // the level of new players
  for (const char* part : {"GarageLevelContainer", "GarageLockElement"}) EXPECT_FALSE(isShown(part)) << part;
  require(7);
  for (const char* part : {"GarageLevelContainer", "GarageLockElement"}) EXPECT_TRUE(isShown(part)) << part;
  EXPECT_EQ(TextOf(card->object, "GarageLevelLabel"), "7");
}

TEST_F(EventsTab, ThePanelOfALockedChallengeLeadsToTheUpgrades) {
  // Set before the selection, so that the panel already opens for a locked challenge.
  Find("Daily_Takedown")->LiveEventData()->GameMode()->userLevelRequired = 7;
  Select("Daily_Takedown");
  EXPECT_TRUE(tab->ActivePanel()->object->FindDescendant("UpgradeContainer")->IsActive());
}

TEST_F(EventsTab, TheCardOfALockedChallengeReportsTheEndOfTheRound) {
  // This test and the next one set no required level. They rely on Daily_Distance being locked for
  // the player of the fixture.
  const Card card = Find("Daily_Distance");
  bool isReported = false;
  // The handler is in place before Init and before the time passes, so the report can't be missed.
  card->OnTimerExpired = Then([&](Card) { isReported = true; });
  card->Init(card->LiveEventData());
  PassTime(day);
  EXPECT_TRUE(world::Await([&] { return isReported; }));
}

TEST_F(EventsTab, ALockedChallengeCannotBeEntered) {
  Select("Daily_Distance");
  // Elsewhere one press selects a card and the next one enters the event. Two presses make sure
  // that at least one of them tries to enter.
  for (int press = 0; press < 2; ++press) Press("Daily_Distance");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the challenge can be entered without the garage power that it requires";
}

}  // namespace
