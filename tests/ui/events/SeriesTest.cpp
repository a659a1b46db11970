/*
 * Follows a player through a series: borrowing its car, winning races, claiming the reward of a
 * chapter and seeing the end. The fixtures add to SeriesTab either a second car of the lent model,
 * or wins on the server and a look into the popup with the races. Progress on the server and the
 * memory of the race just won are set separately, by Win and ReturnFrom. The popup shows a new
 * unlock only after an animation, so tests count the races right after opening, let time pass, and
 * count again.
 */
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/events/SeriesTab.h"
#include "toolkit/framework/UIColors.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageGridView.h"

using namespace engine;

namespace {

// ---- the loan car

bool AwaitCarReveal() {
  return world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; });
}

TEST_F(SeriesTab, APlayerWhoEntersBorrowsTheCar) {
  Press(series->id);
  // The car arrives with an answer of the server, so the progress is asked again until it has one.
  EXPECT_TRUE(world::Await([&] { return bool(Info()->Car()); }));
  EXPECT_TRUE(AwaitCarReveal());
}

TEST_F(SeriesTab, CanBeEnteredIfTheServerHasAlreadyLentTheCar) {
  // The server lends the car, but the player's profile doesn't learn of it, as if the response had been lost.
  AnswerTo(Data_Common::ServerCalls().carAddSpecialEvent(), {series->id, Value::Map()});
  // Makes sure that the situation is the intended one: the server has lent the car, while the
  // profile still says that the player hasn't entered.
  ASSERT_FALSE(Info()->HasEnteredEvent());
  Press(series->id);
  EXPECT_TRUE(AwaitCarReveal());
}

// Test fixture: the player has the loan car of a series, and owns a car of the same model.
struct OwnerOfTheLentModel : SeriesTab {
  Shared<UserCarData> ownCar;

  OwnerOfTheLentModel() {
    UserGarageData& garage = Storage::User().GarageData();
    BorrowCar();
    AddCar("escort", /*performanceIndex=*/697);
    AwaitSuccess([&](auto answer) { garage.GetMyCarsDetails({.forceRefreshAll = true}, answer); });
    // Comes after the garage has been read again, and leaves out loaned cars. Otherwise the loan
    // car, being of the same model, could be taken for the player's own.
    ownCar = garage.GetTypeOfCarFromGarage(Info()->Car()->DCar(), LoanedCars::Exclude);
  }
};

TEST_F(OwnerOfTheLentModel, DrivesTheLoanCarInTheSeries) {
  // An empty pointer would also differ from the loan car, and the next check would pass without a
  // second car.
  ASSERT_TRUE(ownCar);
  ASSERT_NE(ownCar, Info()->Car());
  series->ShowCarSelectAndStartRace(Info()->CurrentRace());
  const auto carView = popups->CurrentPopup()->object->Get<GarageCarView>(Scope::Descendants);
  ASSERT_TRUE(carView);
  EXPECT_EQ(carView->SelectedUserCarData(), Info()->Car()) << "upgrades and repairs would be for the wrong car";
}

TEST_F(OwnerOfTheLentModel, CanDriveTheirOwnCarInOtherModes) {
  ASSERT_TRUE(ownCar);
  const Row<DRace> versusRace = Data_Gameplay::VersusRaces().Item(0);
  // The race's own mode opens the selection of cars, so the rules of the series don't apply here.
  versusRace->gameMode->ShowCarSelectAndStartRace(versusRace);
  // The grid is asked for the model, which the loan car and the own car share. The page that opens
  // must still allow the race.
  popups->CurrentPopup()->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(ownCar->DCar());
  world::Play(2);
  EXPECT_TRUE(popups->CurrentPopup()->object->Get<GarageCarViewCarInfo>(Scope::Descendants)->CanRaceCar());
}

// ---- the end of the series

TEST_F(SeriesTab, AWonCarKeepsItsUpgrades) {
  BorrowCar();
  const auto car = Info()->Car();
  // The upgrade is written before the car moves to the garage, so the popup must show the
  // performance index with the upgrade kept.
  car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", 10000}});
  Storage::User().GarageData().MigrateSpecialCarToGarage(car->GUID());
  const auto popup = UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, SeriesResult{.series = Info(), .isWon = true});
  // The expected number is read from the car itself, so the test doesn't depend on the values in
  // the data sheets.
  EXPECT_EQ(TextOf(popup->object, "Value"), std::to_string(car->CurrentPerformanceIndex()));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"yours", "ESCORT RS1600", "Continue", "Customize"}));
}

TEST_F(SeriesTab, TheFinalPopupShowsTheCarOnlyAfterAWin) {
  for (const bool isWon : {true, false}) {
    const auto popup = UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, SeriesResult{.series = Info(), .isWon = isWon});
    world::Play(1);
    // Each pair names a part and whether it belongs to a win. After a loss, OkButton has false ==
    // false and must be visible, while CarDetails has true == false and must be hidden.
    for (const auto& [part, isForWinners] : {std::pair("CarDetails", true), {"CustomizeButton", true}, {"OkButton", false}})
      EXPECT_EQ(popup->object->FindDescendant(part)->IsActive(), isForWinners == isWon) << part;
    Close(popup);
  }
}

// ---- races

// A series whose loan car the player already has.
struct EnteredSeries : SeriesTab {
  // Win needs the car, because each race is started with its GUID.
  EnteredSeries() { BorrowCar(); }

  // Wins this many races of the first chapter on the server.
  void Win(size_t races) {
    // Plays each race through two server calls, as raceEnd needs the raceID from the answer of
    // raceStart. The count must not exceed the races of the first chapter, because only that
    // chapter is indexed. The player's own progress learns of the wins at the end, when the live
    // events are refreshed.
    auto& calls = Data_Common::ServerCalls();
    const std::string car = Info()->Car()->GUID();
    for (size_t i = 0; i < races; ++i) {
      const std::string race = series->rounds[0]->races[i]->id;
      const Value startedRace = AnswerTo(calls.raceStart(), {race, car, /*raceLevel=*/"L", /*gridSize=*/1});
      AnswerTo(calls.raceEnd(), WonRace(startedRace["raceID"], /*stars=*/3));
    }
    AwaitSuccess([](auto answer) { Storage::User().ProgressData().RefreshLiveEvents(answer); });
  }

  // Sets the player's progress as if the player had just won this race of the series.
  void ReturnFrom(Row<DRace> race) const {
    // Touches only what the game remembers of the last race. It wins nothing on the server, so Win
    // has to come first.
    UserProgressData& progress = Storage::User().ProgressData();
    progress.previousGameMode = series;
    progress.previousRace = race;
    progress.didWinRaceSinceMenu = true;
  }

  // Opens the tab again, and in it the popup with the races, as a player does.
  void OpenRaces() {
    Open();
    Select(series->id);
    Press(series->id);
    // A failed assertion leaves only this method. The calling test goes on.
    ASSERT_TRUE(RacesPopup());
  }

  // ---- what the popup shows

  Ref<UI::Popups::RacesPopup> RacesPopup() { return popups->GetPopupInstance<UI::Popups::RacesPopup>(UIPopupType::Races); }
  // Searches the popup anew at each call, so the result fits its current state. The popup must be
  // open.
  template <class T> std::vector<Ref<T>> Items() { return RacesPopup()->object->All<T>(Scope::Descendants); }

  size_t UnlockedRaces() {
    return size_t(std::ranges::count_if(Items<RacesLevelItem>(),
        [](const Ref<RacesLevelItem>& race) { return !race->object->FindDescendant("LockContainer")->IsActive(); }));
  }

  // Returns how many races have a blue number.
  size_t HighlightedNumbers() {
    // The colour must match exactly, so a number that is still changing its colour isn't counted.
    return size_t(std::ranges::count_if(Items<RacesLevelTab>(), [](const Ref<RacesLevelTab>& number) {
      return number->object->FindDescendant("NumberOverlay")->Get<Graphic>()->GetColor() == UIColors::News_Blue;
    }));
  }
};

TEST_F(EnteredSeries, BeginsWithTheFirstRace) {
  OpenRaces();
  world::Play(3);
  const Ref<UIPopupBase> racesPopup = RacesPopup();
  const auto pressRace = [&](size_t i) {
    PressButton(Items<RacesLevelItem>().at(i)->object, "Button");
    world::Play(1);
  };
  // The locked race is pressed first, since the popup must stay in front for the second press.
  pressRace(1);
  EXPECT_EQ(popups->CurrentPopup(), racesPopup) << "a locked race can be started";
  pressRace(0);
  EXPECT_NE(popups->CurrentPopup(), racesPopup);
  EXPECT_EQ(Storage::User().ProgressData().currentRace, Info()->CurrentRace());
}

TEST_F(EnteredSeries, ClaimingTheCaseOfAChapterUnlocksTheNextOne) {
  const size_t races = series->rounds[0]->races.size();
  // Looked up at each use, because the popup is opened twice in this test and each one has its own
  // items.
  const auto reward = [&] { return Items<RacesRewardItem>().at(0)->object; };
  Win(races);
  PassTime(day);  // the second chapter is available a day later

  OpenRaces();
  EXPECT_FALSE(reward()->FindDescendant("ClaimButton")->IsActive()) << "the button appears before the road has scrolled to it";
  // All races of the first chapter are open, but not yet the first of the next: the win alone
  // isn't enough, the case has to be claimed.
  EXPECT_EQ(UnlockedRaces(), races) << "the next chapter is unlocked without the case";
  world::Play(4);
  EXPECT_TRUE(reward()->FindDescendant("ClaimButton")->IsActive());

  PressButton(reward(), "ClaimButton");
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  // Reaching the screen isn't the end of the change to it. The test leaves for Home only when the
  // transition is over.
  ASSERT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
  Go(UIScreenType::Home);

  OpenRaces();
  EXPECT_EQ(UnlockedRaces(), races) << "the race is unlocked before its animation";
  world::Play(4);
  EXPECT_EQ(UnlockedRaces(), races + 1);
  EXPECT_EQ(Items<RacesRewardItem>().size(), 1u) << "only the new chapter has a reward";
}

TEST_F(EnteredSeries, ANewlyUnlockedRaceLooksLikeAnUnlockedOne) {
  const auto takeRoadSnapshot = [&] {
    ScreenSnapshot snapshot = TakeSnapshot(RacesPopup()->object);
    std::erase_if(snapshot.parts, [](auto& part) {  // ignores particles, and pictures that are still loading
      return part.first.find("Particles") != part.first.npos || part.first.find("Container/Image") != part.first.npos;
    });
    return snapshot;
  };
  Win(1);
  for (const bool isPortrait : {true, false}) {
    SetPortrait(isPortrait);
    // Needed in each pass: the one race is won only once on the server, and this makes the popup
    // animate its result again.
    ReturnFrom(series->rounds[0]->races[0]);

    OpenRaces();
    // The server already counts the win, but the popup starts from the state before it: 1 race is
    // open, and 2 after the animation.
    EXPECT_EQ(UnlockedRaces(), 1u) << "the second race is unlocked before its animation";
    EXPECT_EQ(HighlightedNumbers(), 1u);
    world::Play(6);
    EXPECT_EQ(UnlockedRaces(), 2u);
    EXPECT_EQ(HighlightedNumbers(), 2u);
    const ScreenSnapshot afterAnimation = takeRoadSnapshot();
    Close(RacesPopup());

    // This time without ReturnFrom, so there is nothing to animate. The popup shows the final
    // state at once and serves as the model for the animated one.
    OpenRaces();
    EXPECT_EQ(UnlockedRaces(), 2u) << "the animation is played again";
    EXPECT_EQ(HighlightedNumbers(), 2u);
    world::Play(6);
    EXPECT_EQ(afterAnimation.DifferencesFrom(takeRoadSnapshot()), "");
    Close(RacesPopup());
  }
}

TEST_F(EnteredSeries, TheEndOfTheSeriesClosesThePopupWithItsRaces) {
  Win(1);
  OpenRaces();
  PassTime(8 * day);  // longer than the series lasts
  const auto finalPopup = [&] { return popups->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
  ASSERT_TRUE(world::Await([&] { return bool(finalPopup()); }));
  // Gives the popup with the races time to close after the final one has appeared.
  world::Play(1);
  EXPECT_FALSE(RacesPopup());
  EXPECT_THAT(Texts(finalPopup()->object), testing::IsSupersetOf({"Event", "Over", "Claim"}));
}

}  // namespace
