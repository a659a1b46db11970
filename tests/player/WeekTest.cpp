// Plays the evenings of the first weeks with all their races, as a player who knows the game a little. In the folder
// VEXA_ROAD_ALBUM, diary.txt lists each press, conversation and race, the progress, and the visible texts. The player's data after
// each evening is saved there as day3 and so on. To continue from there, use that folder as VEXA_ROAD_PLAYER.
#include <filesystem>
#include <fstream>
#include <iostream>
#include <optional>
#include <random>
#include "engine/interface/Controls.h"
#include "engine/storage/Files.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/player/LongTests.h"
#include "tests/race/SimulatedPlayer.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// ---- preferences

bool CanAffordUpgrade(const Shared<UserCarData>& car) {
  return car->CanCarBeUpgraded() && DUpgradeData::GetUpgradeCost(car->DCar(), car->GetUpgradeLevel()) <= Storage::User().Cash();
}
bool HasUpgrade() {
  return std::ranges::any_of(Storage::User().GarageData().StoredCars(), [](auto& car) { return CanAffordUpgrade(car.second); });
}
bool IsUpgradableCar(const std::string& element) {
  return std::ranges::any_of(Storage::User().GarageData().StoredCars(),
      [&](auto& car) { return CanAffordUpgrade(car.second) && element.ends_with("\"" + car.second->DCar()->Name() + "\""); });
}
bool IsNextRaceOfSeries(const std::string& element) {
  UserProgressData& progress = Storage::User().ProgressData();
  return std::ranges::any_of(progress.GetEventsOfType(eGameMode::SpecialEvent), [&](auto& event) {
    const auto series = progress.GetSpecialEventInfo(event.second->GameMode());
    return series && series->CurrentRace() && element.ends_with("\"" + series->CurrentRace()->NameSplit() + "\"");
  });
}

// Interest in elements: 1 is average. All numbers are chosen so that the evenings look like those of a person.
constexpr float always = 20;    // the player presses the element first
constexpr float rarely = .05f;  // the player presses the element only if nothing else leads on
constexpr float never = 0;

// Interest in elements by a part of their name. The first match counts.
constexpr std::pair<const char*, float> preferences[] = {
    // Elements that cost real money or change the settings
    {"$", never},  // a price
    {"Settings", never},
    {"StorePracticeSheet/Panel", never},
    {"ConfirmPurchase", never},
    {"GoldPurchasePopup/Panel/NoButton", always},
    {"GoldPurchase", never},
    // Elements that cost gold
    {"OpenNowPanel", rarely},
    {"OwnSlots", rarely},
    // Elements that lead to the next reward or race
    {"Claim", always},
    {"\"Open\"", always},
    {"StartButton", always},
    {"GaragePurchasePopup/Panel/PurchaseButton", always},
    {"MissionPopup/Panel/List", 10},
    {"Popups/Garage_Car/GarageCarPopup/Modal", .2f},
    {"ButtonRace", 8},
    {"ButtonRetry", .4f},
    // Elements that distract from playing
    {"/Modal", rarely},
    {"Customi", rarely},  // "Customise" and "Customize"
    {"HomeStoreModule", rarely},
    {"RepairInfo", rarely},
    {"Share", rarely},
    {"InfoButton", rarely},
    {"PerksButton", rarely},
    {"Filter/", rarely},
    {"objective/", rarely},
    {"ShopButton", rarely},
    {"PlusButton", rarely},
    {"Crews", rarely},
    {"(further)", rarely},
    // All other elements of popups, during any activity
    {"Popups/", 1},
};

std::string VisibleTexts(const std::vector<Ref<TextLabel>>& labels) {
  std::string texts;
  for (auto& label : labels)
    if (label->IsEnabled() && label->Alpha() > 0) texts += " | " + label->Text();
  std::ranges::replace(texts, '\n', ' ');
  return texts;
}

// Plays one evening after the other, and keeps the diary.
class ExperiencedPlayer {
 public:
  ExperiencedPlayer(const std::string& diaryFile, uint32_t seed) : diary(diaryFile), generator(seed) {}

  void PlayEvening(int day) {
    constexpr double duration = 25 * 60;  // s
    NewPlayer player(1280, 720, "en_GB");
    player.Launch();
    player.runFrame = [this](double seconds) { DriveAndNote(seconds); };
    player.isDrivenByTest = true;
    player.beforePress = [this](const std::string& next) { NotePress(next); };
    player.preference = [this](const std::string& element) { return Preference(element); };
    start = Clock::realTime;
    Note("day") << day << std::endl;
    ChooseActivity();
    RaceCounter counter;
    EXPECT_TRUE(player.PlayUntil([&] {
      if (counter.Update()) {
        player.HalveBoredom();
        ChooseActivity();
      }
      return Clock::realTime - start > duration && UIScreenManager::CurrentScreen() == UIScreenType::Home;
    })) << player.DescribeScreen();
    std::cout << "day " << day << ": " << NewPlayer::DescribeProgress() << std::endl;
    driver.reset();
    player.Quit();
  }

 private:
  // ---- preferences
  void ChooseActivity() {
    static constexpr const char* activities[] = {
        "Missions", "Missions", "Missions", "Versus", "Versus", "Events"};  // frequent activities are listed several times
    activity = HasUpgrade() && generator() % 2 ? "Garage" : activities[generator() % std::size(activities)];
    if (activity == "Missions" && !UserTutorialData::AreMissionsUnlocked())
      activity = "Versus";  // versus races unlock the missions
  }

  // Returns the interest in an element: first by rules that depend on the player's cars and progress, then by the table of
  // preferences, then by the activity.
  float Preference(const std::string& element) const {
    const auto has = [&](const std::string& part) { return element.find(part) != element.npos; };
    const bool isNothingLeftToUpgrade = activity == "Garage" && !HasUpgrade();
    const std::string goal = isNothingLeftToUpgrade ? "Missions" : activity;
    if (has("MissionPopup/Panel/List") && has(" Event\"")) return 5;  // completed in the Events tab; other missions come first
    if (has("HomeGarageGridModule")) {
      if (goal != "Garage") return .02f;
      if (has("(further)")) return 10;
      return IsUpgradableCar(element) ? always : .02f;
    }
    if (has("BaseLevelItem")) return IsNextRaceOfSeries(element) ? always : .1f;
    if (has("ButtonUpgrade")) return goal == "Garage" ? 7 : .3f;  // a series may require an upgrade
    for (auto& [part, interest] : preferences)
      if (has(part)) return interest;
    if (has(goal)) return 10;
    if (has("HomeRaceModule") && goal != "Versus") return rarely;
    return has("MainNav/") ? .3f : 1;
  }

  // ---- the diary
  // Begins a line with its time and kind.
  std::ostream& Note(const char* kind) { return diary << std::lround(Clock::realTime - start) << '\t' << kind << '\t'; }

  void NotePress(const std::string& next) {
    Note("presses") << next << '\t' << NewPlayer::DescribeProgress() << '\t' << VisibleTexts(SceneObject::AllInScenes<TextLabel>())
                    << std::endl;
  }

  void NoteRace(ENGINESTATE state) {
    const Row<DRace> race = GameEngine::currentRace;
    const bool isWorthNoting = state == ENGINESTATE::running || state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel;
    if (race && isWorthNoting)
      Note("race") << EnumNames<ENGINESTATE>::Of(state) << '\t' << race->id << '\t' << race->level << std::endl;
  }

  void NoteConversation(UIPopupBase& popup) {
    if (popup.PopupType() != UIPopupType::Conversation) return;
    const std::string text = VisibleTexts(popup.object->All<TextLabel>(Scope::Descendants));
    if (text == lastConversation) return;
    lastConversation = text;
    Note("says") << text << std::endl;
  }

  // ---- races
  std::unique_ptr<SimulatedPlayer> MakeDriver() {
    const float steeringError = generator() % 2 ? .05f : .1f;  // the player drives some races well and some badly
    const bool avoidsDangers = generator() % 2 == 0;
    const Skill average{.reactionTime = .3f, .steeringError = steeringError, .avoidsDangers = avoidsDangers, .ramsTargets = true};
    return std::make_unique<SimulatedPlayer>(SteeringMethod::Keys, 1 / 60.f, average);
  }

  // Runs one frame. The simulated driver steers the car during a race, releases the controls while a popup is open, and is deleted
  // after the race.
  void DriveAndNote(double seconds) {
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    std::optional<ENGINESTATE> previousState;  // nullopt: there is no race
    if (race) previousState = race->EngineState();
    const bool isDriving = previousState == ENGINESTATE::running && GameEngine::PlayerCar() && !UIPopupManager::IsAnyPopupOpen();
    if (isDriving && !driver) driver = MakeDriver();
    if (isDriving) driver->Drive(*GameEngine::PlayerCar());
    else if (!race) driver.reset();
    else if (driver) driver->ReleaseControls();
    RunFrame(seconds);
    if (race && race->EngineState() != previousState) NoteRace(race->EngineState());
    const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
    if (popups && popups->CurrentPopup() && Clock::frame % 10 == 0) NoteConversation(*popups->CurrentPopup());
  }

  std::ofstream diary;
  std::mt19937 generator;
  double start = 0;  // real time in s at which the evening began
  // What the player does until the next race: "Missions", "Versus", "Events" or "Garage". The names of elements that lead there
  // contain this word.
  std::string activity;
  std::string lastConversation;
  std::unique_ptr<SimulatedPlayer> driver;
};

// Returns the number at the end of a player's folder, such as 3 for "…/day3"; 0 if there is none.
int DayOf(const std::string& folder) {
  const size_t numberStart = folder.find_last_not_of("0123456789") + 1;
  return numberStart < folder.size() ? std::stoi(folder.substr(numberStart)) : 0;
}

}  // namespace

// Only checks that each evening can be played to its end.
TEST(Week, DISABLED_EachEveningCanBePlayed) {
  const std::string album = TextVariable("ALBUM"), data = TextVariable("PLAYER");
  ASSERT_NE(album, "") << "VEXA_ROAD_ALBUM must name a folder";
  std::filesystem::create_directories(album);
  if (!data.empty()) NewPlayer::CopyData(data);
  ExperiencedPlayer player(album + "/diary.txt", uint32_t(NumberVariable("SEED", 1)));
  const int firstDay = DayOf(data) + 1, days = NumberVariable("DAYS", 7);
  for (int day = firstDay; day < firstDay + days && !HasFailure(); ++day) {
    NewPlayer::SetClockAhead(day - 1);
    player.PlayEvening(day);
    constexpr auto options = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    std::filesystem::copy(Files::DataFolder(), album + "/day" + std::to_string(day), options);
  }
}
