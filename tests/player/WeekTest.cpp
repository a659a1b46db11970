// Plays the evenings of the first weeks with all their races, as a player who knows the game a little. In the folder
// VEXA_ROAD_ALBUM, diary.txt lists each press, conversation and race, the progress, and the visible texts. The player's data after
// each evening is saved there as day3 and so on. To continue from there, use that folder as VEXA_ROAD_PLAYER.
#include <filesystem>
#include <fstream>
#include <iostream>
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
#include "tests/Variables.h"
#include "tests/player/NewPlayer.h"
#include "tests/race/SimulatedPlayer.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

constexpr double eveningDuration = 25 * 60;  // s

std::ofstream diary;
double eveningStart = 0;  // s of real time
std::mt19937 generator;
// What the player does until the next race: "Missions", "Versus", "Events" or "Garage". The names of elements that lead there
// contain this word.
std::string activity;
std::unique_ptr<SimulatedPlayer> driver;

// Begins a line of the diary with its time and kind.
std::ostream& Note(const char* kind) { return diary << std::lround(Clock::realTime - eveningStart) << '\t' << kind << '\t'; }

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

void ChooseActivity() {
  static constexpr const char* races[] = {"Missions", "Missions", "Missions", "Versus", "Versus", "Events"};
  activity = HasUpgrade() && generator() % 2 ? "Garage" : races[generator() % std::size(races)];
  if (activity == "Missions" && !UserTutorialData::AreMissionsUnlocked()) activity = "Versus";  // versus races unlock the missions
}

// Interest in elements by a part of their name. The first match counts.
constexpr std::pair<const char*, float> preferences[] = {{"$", 0}, {"Settings", 0}, {"StorePracticeSheet/Panel", 0},
    {"ConfirmPurchase", 0}, {"GoldPurchasePopup/Panel/NoButton", 20}, {"GoldPurchase", 0}, {"OpenNowPanel", .05f},
    {"OwnSlots", .05f}, {"Claim", 20}, {"\"Open\"", 20}, {"StartButton", 20}, {"GaragePurchasePopup/Panel/PurchaseButton", 20},
    {"MissionPopup/Panel/List", 10}, {"Popups/Garage_Car/GarageCarPopup/Modal", .2f}, {"ButtonRace", 8}, {"ButtonRetry", .4f},
    {"/Modal", .05f}, {"Customi", .05f}, {"HomeStoreModule", .05f}, {"RepairInfo", .05f}, {"Share", .05f}, {"InfoButton", .05f},
    {"PerksButton", .05f}, {"Filter/", .05f}, {"objective/", .05f}, {"ShopButton", .05f}, {"PlusButton", .05f}, {"Crews", .05f},
    {"(further)", .05f}, {"Popups/", 1}};

float Preference(const std::string& element) {
  const auto has = [&](const char* word) { return element.find(word) != element.npos; };
  if (activity == "Garage" && !HasUpgrade()) activity = "Missions";
  if (has("MissionPopup/Panel/List") && has(" Event\"")) return 5;
  if (has("HomeGarageGridModule")) {
    if (activity != "Garage") return .02f;
    if (has("(further)")) return 10;
    return IsUpgradableCar(element) ? 20 : .02f;
  }
  if (has("BaseLevelItem")) return IsNextRaceOfSeries(element) ? 20 : .1f;
  if (has("ButtonUpgrade")) return activity == "Garage" ? 7 : .3f;  // a series may require an upgrade
  for (auto& [word, interest] : preferences)
    if (has(word)) return interest;
  if (has(activity.c_str())) return 10;
  if (has("HomeRaceModule") && activity != "Versus") return .05f;
  return has("MainNav/") ? .3f : 1;
}

// ---- the diary

std::string VisibleTexts(const std::vector<Ref<TextLabel>>& labels) {
  std::string texts;
  for (auto& label : labels)
    if (label->IsEnabled() && label->Alpha() > 0) texts += " | " + label->Text();
  std::ranges::replace(texts, '\n', ' ');
  return texts;
}

void NotePress(const std::string& next) {
  Note("presses") << next << '\t' << NewPlayer::DescribeProgress() << '\t' << VisibleTexts(SceneObject::AllInScenes<TextLabel>())
                  << std::endl;
}

void NoteRace(ENGINESTATE state) {
  const Row<DRace> race = GameEngine::currentRace;
  if (!race || (state != ENGINESTATE::running && state != ENGINESTATE::wonLevel && state != ENGINESTATE::lostLevel)) return;
  Note("race") << EnumNames<ENGINESTATE>::Of(state) << '\t' << race->id << '\t' << race->level << std::endl;
}

void NoteConversation(UIPopupBase& popup) {
  static std::string lastText;
  if (popup.PopupType() != UIPopupType::Conversation) return;
  const std::string text = VisibleTexts(popup.object->All<TextLabel>(Scope::Descendants));
  if (text == lastText) return;
  lastText = text;
  Note("says") << text << std::endl;
}

std::unique_ptr<SimulatedPlayer> MakeDriver() {
  const float steeringError = generator() % 2 ? .05f : .1f;
  const bool avoidsDangers = generator() % 2 == 0;
  const Skill average{.reactionTime = .3f, .steeringError = steeringError, .avoidsDangers = avoidsDangers, .ramsTargets = true};
  return std::make_unique<SimulatedPlayer>(SteeringMethod::Keys, 1 / 60.f, average);
}

void DriveAndNote(double seconds) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const ENGINESTATE previousState = race ? race->EngineState() : ENGINESTATE::loading;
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
  diary.open(album + "/diary.txt");
  generator.seed(uint32_t(NumberVariable("SEED", 1)));
  int day = DayOf(data);
  const int lastDay = day + NumberVariable("DAYS", 7);
  while (day < lastDay && !HasFailure()) {
    NewPlayer::SetClockAhead(day);
    NewPlayer player(1280, 720, "en_GB");
    player.Launch();
    player.runFrame = DriveAndNote;
    player.drivesItself = true;
    player.beforePress = NotePress;
    player.preference = Preference;
    eveningStart = Clock::realTime;
    ++day;
    Note("day") << day << std::endl;
    bool wasRacing = true;
    EXPECT_TRUE(player.PlayUntil([&] {
      const bool isRacing = UIScreenManager::CurrentScreen() == UIScreenType::Game;
      if (wasRacing && !isRacing) {
        player.HalveBoredom();
        ChooseActivity();
      }
      wasRacing = isRacing;
      return Clock::realTime - eveningStart > eveningDuration && UIScreenManager::CurrentScreen() == UIScreenType::Home;
    })) << player.DescribeScreen();
    std::cout << "day " << day << ": " << NewPlayer::DescribeProgress() << std::endl;
    driver.reset();
    player.Quit();
    constexpr auto options = std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
    std::filesystem::copy(Files::DataFolder(), album + "/day" + std::to_string(day), options);
  }
}
