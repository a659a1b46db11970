/*
 * Opens the popup of a single car in different states of ownership, level, damage and loan, and
 * checks its texts, visible parts and buttons. Each test first prepares the player's data, then
 * opens the popup, and judges it by the texts and named objects below it or by snapshots. Where a
 * tap should lead to a race, the tests read the list of cars that were taken to one. Others check
 * that the page header gets its former state back, and measure the stat bars by the widths of
 * their visible parts.
 */
#include "game/audio/AudioManager.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/garage/EscortSeries.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/widgets/CanvasGroupTint.h"
#include "ui/garage/StatBar.h"
#include "ui/home/Header.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace world;

namespace {

// What the popup of a single car shows, and where its buttons lead.
struct CarPage : Garages {
  static void LendEscort() {
    StartEscortSeries();
    AddCar("escort", {.isOnLoan = true});
  }

  static Row<DRace> VersusRace() { return Data_Gameplay::VersusRaces().Item(0); }

  // Returns a race that requires a higher performance index than the player's cars can reach.
  static Row<DRace> RaceForStrongerCars() {
    // The new requirement is written through the row that VersusRaces() returns, and not into a
    // separate race. 5000 is out of reach: the civic has 865 at its last level.
    const Row<DRace> race = VersusRace();
    race->requiredPI = 5000;
    return race;
  }
};

}  // namespace

// ---- texts

TEST_F(CarPage, ShowsTheStateOfTheCarOrHowToGetIt) {
  Storage::User().CalculateUserLevel();  // decides which cars are locked
  // The repair takes 60 * 600 = 36,000 seconds, or 10 hours. Some of that time has passed when the
  // texts are read, so the popup shows 09H 59M.
  AddCar("escort", {.damage = 60, .secondsPerPercent = 600});
  SetCards("challenger1970", 500);
  const std::pair<const char*, std::vector<std::string>> cases[] = {
      // At the last level, the performance index is at its maximum.
      {"civic", {"CIVIC EJ1", "Honda", "865<size=70%><color=#97a3ac>/865</color></size>", "Common", "Street", "Customize"}},
      // The player has 500 cards, and needs 5.
      {"challenger1970", {"Muscle", "Upgrade", "<size=72%>LV</size>1", "500/5", "Customize"}},
      // A hero car. The repair of 60 % takes 10 hours.
      {"escort", {"Upgrades power\non all cars", "09H 59M", "0/5"}},
      {"nemesis", {"Special Car"}},
      // The numbers are the levels that unlock these cars.
      {"fenyr", {"Raise your garage level to unlock this car", "20"}},
      {"gtx", {"Raise your garage level to unlock this car", "4"}},
      {"focus", {"Find this car in reward cases"}},
  };
  for (const auto& [car, expectedTexts] : cases) {
    const auto popup = OpenCar(car);
    // Other texts may be present, but each expected one has to equal a whole text, including its
    // size and colour tags.
    EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf(expectedTexts));
    Close(*popup);
  }
}

// New data can name a case that this version of the game doesn't know.
TEST_F(CarPage, CarsFromAnUnknownCaseOpenWithoutAHint) {
  const Row<DCar> car = Data_Cars::car().focus();
  // The car claims to be found in a case, but the name of that case matches nothing in the data.
  // The popup has to open all the same and leave out both hints.
  car->caseFoundIn = "CaseOfANewerVersion";
  car->IsFoundInCase = true;
  const auto garage = OpenCar("focus");
  for (const char* hint : {"CarNotFound", "CaseUnlock"}) EXPECT_FALSE(IsShown(*garage, hint)) << hint;
}

TEST_F(CarPage, ATapOnThePerformanceIndexExplainsIt) {
  using testing::HasSubstr;
  const auto garage = OpenCar("civic");
  TapOn(*garage, "TierInfoButton");
  const std::string performanceIndex = "865", level = "STAGE: 20", carType = "Street cars";
  // All three have to be in the same text. Finding them spread over several labels wouldn't be
  // enough.
  const auto explanation = testing::AllOf(HasSubstr(performanceIndex), HasSubstr(level), HasSubstr(carType));
  // Searches from the root, so it doesn't matter whether the explanation belongs to the car's
  // popup.
  EXPECT_THAT(Texts(root), testing::Contains(explanation));
}

// ---- buttons

TEST_F(CarPage, VisitingOtherPagesChangesNothing) {
  // Needed because this test asks whether the ambience is playing.
  KovraAudio::AudioManager::Initialize();
  WinCar("focus");
  const int cashBefore = Storage::User().Cash();
  const auto garage = OpenCar("focus", {.cars = {"challenger1970", "focus", "civic"}});
  Play(2);
  const auto isAmbiencePlaying = [] { return Data_Audio::sounds().UIGarageAmbience()->IsPlaying(); };
  EXPECT_TRUE(isAmbiencePlaying());

  const ScreenSnapshot before = TakeSnapshot(garage->object);
  const struct {
    const char* button;
    const char* backButton;
  } visits[] = {
      {.button = "ButtonUpgrade", .backButton = "CloseButton"},
      {.button = "ShareButton", .backButton = "CancelButton"},
      {.button = "ButtonCustomizeLarge", .backButton = "ButtonBack"},
  };
  for (const auto& [button, backButton] : visits) {
    TapOn(*garage, button);
    Play(2);
    // The button may open a popup or change the garage's own view, so the snapshot is taken of
    // whatever is on top. If it equals the first one, the tap had no effect, and the checks after
    // the return would prove nothing.
    EXPECT_NE(before.DifferencesFrom(TakeSnapshot(popups->CurrentPopup()->object)), "") << button << " opened nothing";
    TapOn(*popups->CurrentPopup(), backButton);
    Play(3);
    // The test ends here if another popup is still on top, because the next snapshot and the next
    // button need the garage.
    ASSERT_EQ(popups->CurrentPopup(), garage) << backButton;
    EXPECT_EQ(before.DifferencesFrom(TakeSnapshot(garage->object)), "") << "after " << button;
    EXPECT_TRUE(isAmbiencePlaying()) << "after " << button;
  }
  EXPECT_EQ(Storage::User().Cash(), cashBefore);

  UIPopupManager::HandleBackButton();
  Play(1);
  // The reference doesn't keep the popup alive: it becomes empty when the popup is destroyed.
  EXPECT_FALSE(garage);
  EXPECT_FALSE(isAmbiencePlaying());
}

TEST_F(CarPage, CarsThatThePlayerLacksCannotRace) {
  // The two cars are the ends of the list, so each of them lacks one arrow. The player doesn't own
  // the first, and the second is at its last level.
  const auto garage = OpenCar("escort", {.cars = {"escort", "civic"}, .allowRace = true});
  EXPECT_TRUE(IsShown(*garage, "UnlockInfoElements"));
  for (const char* button : {"ButtonRace", "ButtonUpgrade", "ScrollArrowLeft"}) EXPECT_FALSE(IsShown(*garage, button)) << button;

  TapOn(*garage, "ScrollArrowRight");
  EXPECT_EQ(garage->SelectedCar()->id, "civic");
  EXPECT_TRUE(IsShown(*garage, "ButtonRace"));
  EXPECT_FALSE(IsShown(*garage, "ButtonUpgrade")) << "a car at its last level can be upgraded";
  EXPECT_FALSE(IsShown(*garage, "ScrollArrowRight")) << "an arrow leads beyond the last car";
}

TEST_F(CarPage, AWeakCarHasToBeUpgradedFirst) {
  const auto garage = OpenCar("challenger1970", {.allowRace = true, .race = RaceForStrongerCars()});
  EXPECT_TRUE(IsShown(*garage, "ButtonRacePILock"));
  // The lock isn't just a sign on the button: a tap on it must not take the car to the race
  // either.
  TapOn(*garage, "ButtonRace");
  EXPECT_THAT(carsTakenToRace, testing::IsEmpty());
}

TEST_F(CarPage, TheExplanationForWeakCarsLeadsToTheGarage) {
  const Row<DRace> race = RaceForStrongerCars();
  OpenCar("challenger1970", {.allowRace = true, .race = race});
  // Opened directly on top of the car's popup, so there are two popups when the button is tapped,
  // and both have to close.
  const auto explanation = UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{race, /*playerPI=*/611});
  Play(1);
  EXPECT_EQ(TextOf(*explanation, "RacePILabel"), std::to_string(race->requiredPI));
  TapOn(*explanation, "UpgradeButton");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the popups below stay open";
}

TEST_F(CarPage, TheWorkshopIsExplainedOnce) {
  // With the progress at 0, the explanation is still due when the workshop is entered for the
  // first time.
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::CustomiseInfo, 0, {.forceIfLess = true});
  const auto garage = OpenCar("civic");
  for (const bool isFirstVisit : {true, false}) {
    TapOn(*garage, "ButtonCustomizeLarge");
    Play(3);
    // The loop variable is also the expected result: the conversation opens on the first visit and
    // stays away on the second.
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Conversation), isFirstVisit);
    // Closes the conversation before the test leaves the workshop, so that the second visit starts
    // without it.
    if (isFirstVisit) popups->CurrentPopup()->ClosePopup();
    Play(1);
    garage->GarageView()->CustomizeView()->GoBack();
    Play(3);
  }
}

// Without the spinner, players might press the button again, since nothing seems to happen, and delete the next preset.
TEST_F(CarPage, TheSpinnerBlocksInputWhileAPresetIsDeleted) {
  Create<UI::Spinner>("widgets/Spinner");
  // Hidden at the start, so that a visible spinner can only come from the deletion.
  UI::Spinner::Hide();
  const Value::Map presets{{"1", "Car=civic;Paint=paint_gloss_redatomic"}};
  AddCar("civic", {.upgrade = lastLevel, .moreFields = {{"slots", 5}, {"bodykitSlots", presets}}});
  const auto garage = OpenCar("civic");
  // Cancelling comes first, because it leaves the preset in place for the second round, which
  // deletes it.
  for (const bool isConfirmed : {false, true}) {
    garage->GarageView()->CustomizeView()->DeletePreset(0);
    Play(1);
    const auto question = popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    if (isConfirmed) question->OnConfirmPressed();
    else question->OnCancelPressed();
    bool wasSpinnerVisible = false;
    for (int frame = 0; frame < 60; ++frame) {
      Frames();
      // The spinner may disappear again within these frames, so one look at the end could miss it.
      wasSpinnerVisible |= UI::Spinner::IsVisible();
    }
    EXPECT_EQ(wasSpinnerVisible, isConfirmed);
  }
}

// ---- cars on loan

TEST_F(CarPage, ACarLentForASeriesCannotBeChosenForAnotherRace) {
  LendEscort();
  // The player is about to choose a car for a versus race, not for the series that lent the car.
  Storage::User().ProgressData().currentGameMode = VersusRace()->gameMode;
  const auto list = OpenGrid();
  Play(.5);
  const Ref<GarageGridItemView> card = CardOf(*list, "escort");
  ASSERT_TRUE(card);
  // The loan has just begun, so a little less than two days are left.
  EXPECT_THAT(Texts(card->object), testing::Contains("01D 23H")) << "the remaining time is missing";
  TapOn(*card->RectTransform());
  Play(.3);
  EXPECT_THAT(Texts(root), testing::Contains(testing::HasSubstr("Only"))) << "no text says that the car is only for its series";
  // The tap has to end with the message alone, without opening the car.
  EXPECT_FALSE(CarPopup());
}

TEST_F(CarPage, ACarLentForASeriesNamesTheSeries) {
  LendEscort();
  Storage::User().ProgressData().currentGameMode = VersusRace()->gameMode;
  const auto garage = OpenCar("escort", {.allowRace = true});
  // The name comes from the data, so the test doesn't depend on its wording.
  const std::string series = Data_Series::Series().HeroEscort()->Name();
  EXPECT_THAT(Texts(garage->object), testing::Contains(testing::HasSubstr(series)));
}

TEST_F(CarPage, ACarOnLoanHasNoButtonsBeforeAnotherRace) {
  Storage::User().ProgressData().currentGameMode = VersusRace()->gameMode;
  // Nothing is lent here, because the fixture's player already has this car on loan.
  const auto garage = OpenCar("nemesis", {.allowRace = true, .race = VersusRace()});
  for (const char* button : {"ButtonRace", "ButtonCustomizeSmall", "ButtonCustomizeLarge"})
    EXPECT_FALSE(IsShown(*garage, button)) << button;
}

TEST_F(CarPage, ACarLentForTheRaceCanOnlyRace) {
  AddWreck("escort");  // the player's own car of this type
  // The loan comes with the popup's settings and its own level, apart from the car the player
  // owns. The wreck can't get in the way of the race, and its level must not be shown.
  constexpr int lentLevel = 9;
  const auto garage = OpenCar("escort", {.allowRace = true, .lentLevel = lentLevel});
  for (const char* part : {"ButtonRace", "OnLoanInfo"}) EXPECT_TRUE(IsShown(*garage, part)) << part;
  for (const char* part : {"ButtonUpgrade", "ButtonCustomizeSmall", "ButtonCustomizeLarge", "UnlockInfoElements"})
    EXPECT_FALSE(IsShown(*garage, part)) << part;
  // Computed for the lent level, so the comparison shows which of the two cars the popup
  // describes.
  const int performanceIndex = DUpgradeData::GetUpgradeData(Car("escort"))->CalculatePI(lentLevel);
  EXPECT_EQ(TextOf(*garage, "ValueText"), std::to_string(performanceIndex));

  TapOn(*garage, "ButtonRace");
  EXPECT_THAT(carsTakenToRace, testing::ElementsAre("escort"));
}

// ---- the header above it

TEST_F(CarPage, TheHeaderShowsThePlayersLevel) {  // the coins of an upgrade fly there
  const Ref<SceneObject> level = Create<UI::Header>("widgets/Header")->object->FindDescendant("Power");
  for (const bool showOnlyCashAndGold : {true, false}) {
    // The first round starts with the level hidden, the second with it shown. The popup shows it
    // in both, and closing has to bring back the state from before, not simply hide it.
    UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = showOnlyCashAndGold});
    const auto garage = GarageCarPopup::Open();
    Play(1);
    EXPECT_TRUE(level->IsSwitchedOn());
    Close(*garage);
    EXPECT_EQ(level->IsSwitchedOn(), !showOnlyCashAndGold) << "the header isn't as it was before the popup";
  }
}

TEST_F(CarPage, TheHeadersButtonsAreHidden) {
  const Ref<SceneObject> header = Create<UI::Header>("widgets/Header")->object;
  for (const bool areActive : {true, false}) {
    // When the buttons were off before the popup, closing it must not switch them on. The settings
    // button isn't compared afterwards, as its state isn't set here.
    UI::Header::SetCashAndGoldButtonsActive(areActive);
    const auto garage = GarageCarPopup::Open();
    Play(1);
    for (const char* button : {"Cash/PlusButton", "Gold/PlusButton", "SettingsButton"})
      EXPECT_FALSE(header->FindDescendant(button)->IsActive()) << button;
    Close(*garage);
    for (const char* button : {"Cash/PlusButton", "Gold/PlusButton"})
      EXPECT_EQ(header->FindDescendant(button)->IsActive(), areActive) << button;
  }
}

// ---- stat bars

namespace {

struct StatBars : CarPage {
  // Lengths of all visible parts of the bars in units, by the parts' names
  using Lengths = std::map<std::string, std::vector<float>>;
  static Lengths LengthsIn(Component& popup) {
    Lengths lengths;
    // Each bar adds the widths of its visible parts, in the order of the bars. A part that no bar
    // shows has no entry at all, so at() would throw for it. Rounding keeps tiny layout
    // differences out of the comparisons.
    for (auto& bar : popup.object->All<StatBar>(Scope::Descendants))
      for (const char* part : {"BarBg", "BarValue", "BarValueDisabled", "BarMaxLevel", "BarValueNextLevel", "BarHeroBonus"})
        if (IsShown(*bar, part)) lengths[part].push_back(std::round(RectOf(*bar->object->FindDescendant(part)).Width()));
    return lengths;
  }

  // ---- names of the visible parts of the bars, in alphabetical order
  using Names = std::vector<std::string>;
  // Compared with the result of PartsIn() as lists, so the order counts. That function takes the
  // names from a std::map, which is sorted by key.
  const Names atLastLevel{"BarBg", "BarMaxLevel", "BarValue"};
  const Names atFirstLevel{"BarBg", "BarValue"};
  const Names ofMissingCar{"BarBg", "BarValueDisabled"};

  static Names PartsIn(Component& popup) {
    Names names;
    for (auto& [part, lengths] : LengthsIn(popup)) names.push_back(part);
    return names;
  }
};

}  // namespace

TEST_F(StatBars, DependOnLevelAndOwnership) {
  // One car for each case, from left to right: at its last level, not owned, and at its first
  // level.
  const auto garage = OpenCar("civic", {.cars = {"civic", "vexlander", "challenger1970"}});
  const auto isPerformanceIndexGray = [&] {
    // The tint is multiplied into the colours, so a low red value stands for a darkened panel.
    return garage->object->FindDescendant("TierInfo")->Get<UI::CanvasGroupTint>()->GetColor().r < .6f;
  };
  EXPECT_EQ(PartsIn(*garage), atLastLevel);
  EXPECT_FALSE(isPerformanceIndexGray());
  const Lengths civicLengths = LengthsIn(*garage);

  TapOn(*garage, "ScrollArrowRight");
  Play(2);
  EXPECT_EQ(PartsIn(*garage), ofMissingCar);
  EXPECT_TRUE(isPerformanceIndexGray());
  EXPECT_FALSE(garage->object->FindDescendant("TierInfo")->FindDescendant("HeroContainer")->IsActive());
  // Compares the backgrounds of all bars at once, and it is enough that one differs between the
  // two cars.
  EXPECT_NE(LengthsIn(*garage).at("BarBg"), civicLengths.at("BarBg"));

  TapOn(*garage, "ScrollArrowRight");
  Play(2);
  EXPECT_EQ(PartsIn(*garage), atFirstLevel);
  EXPECT_FALSE(isPerformanceIndexGray());
}

TEST_F(StatBars, AnUpgradeOfferShowsTheGainAndTheBonusOfHeroCars) {
  AddCar("escort", {.upgrade = lastLevel});  // raises the power of all other cars
  // Brings the bonuses up to date after the hero car was added, before the offer reads them.
  UserCarData::ForceRefreshAllGlobalBonuses();
  const auto offer = OfferUpgrade("challenger1970");
  Play(1);
  const Lengths lengths = LengthsIn(*offer);
  ASSERT_TRUE(lengths.contains("BarValueNextLevel"));
  // Each bar has to show its next level. If one left it out, the later entries would move up, and
  // index i would no longer mean the same bar in the lists compared below.
  ASSERT_EQ(lengths.at("BarValueNextLevel").size(), StatBar::All().size());
  for (size_t i = 0; i < StatBar::All().size(); ++i) {
    const float nextLevel = lengths.at("BarValueNextLevel")[i];
    EXPECT_GT(nextLevel, lengths.at("BarValue")[i]) << "bar " << i;
    // With a background 500 units long, the next level has to end before 400.
    EXPECT_LT(nextLevel, lengths.at("BarBg")[i] * .8f) << "bar " << i << " is nearly full after the first upgrade";
  }

  ASSERT_TRUE(lengths.contains("BarHeroBonus"));
  // The hero car's bonus belongs to one of the stats, so a single bar shows it.
  EXPECT_EQ(lengths.at("BarHeroBonus").size(), 1u);
}
