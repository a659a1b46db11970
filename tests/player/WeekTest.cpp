// Plays the evenings of the first weeks with all their races, as a player who knows the game a little. In the folder
// VEXA_ROAD_ALBUM, diary.txt lists each press, conversation and race, the progress, and the visible texts. The player's data after
// each evening is saved there as day3 and so on. To continue from there, use that folder as VEXA_ROAD_PLAYER.
#include <fstream>
#include <iostream>
#include <random>
#include "game/race/session/GameEngine.h"
#include "tests/Variables.h"
#include "tests/player/LongTests.h"
#include "tests/player/NewPlayer.h"
#include "tests/player/Preferences.h"
#include "tests/race/SimulatedPlayer.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace {

// Each line has the time in s since the beginning of the evening, the kind of event, and its details.
class Diary {
 public:
  explicit Diary(const std::string& file) : file(file) {}

  void BeginEvening(int day) {
    start = Clock::realTime;
    Note("day") << day << std::endl;
  }
  double Time() const { return Clock::realTime - start; }  // s since the beginning of the evening

  void NotePress(const std::string& element) {
    Note("presses") << element << '\t' << NewPlayer::DescribeProgress() << '\t'
                    << VisibleTexts(SceneObject::AllInScenes<TextLabel>()) << std::endl;
  }

  void NoteRace(ENGINESTATE state) {
    const Row<DRace> race = GameEngine::currentRace;
    const bool isWorthNoting = state == ENGINESTATE::running || state == ENGINESTATE::wonLevel || state == ENGINESTATE::lostLevel;
    if (race && isWorthNoting)
      Note("race") << EnumNames<ENGINESTATE>::Of(state) << '\t' << race->id << '\t' << race->level << std::endl;
  }

  // Can be called repeatedly with the same popup.
  void NoteConversation(UIPopupBase& popup) {
    if (popup.PopupType() != UIPopupType::Conversation) return;
    const std::string text = VisibleTexts(popup.object->All<TextLabel>(Scope::Descendants));
    if (text.empty() || text == lastConversation) return;
    lastConversation = text;
    Note("says") << text << std::endl;
  }

 private:
  std::ostream& Note(const char* kind) { return file << std::lround(Time()) << '\t' << kind << '\t'; }

  std::ofstream file;
  double start = 0;  // real time in s
  std::string lastConversation;
};

// Plays one evening after the other, and keeps the diary.
class ExperiencedPlayer {
 public:
  ExperiencedPlayer(const std::string& diaryFile, uint32_t seed) : diary(diaryFile), random(seed) {}

  void PlayEvening(int day) {
    constexpr double duration = 25 * 60;  // s
    NewPlayer player(1280, 720, "en_GB");
    player.Launch();
    player.runFrame = [this](double seconds) { DriveAndNote(seconds); };
    player.isDrivenByTest = true;
    player.beforePress = [this](const std::string& next) { diary.NotePress(next); };
    player.preference = [this](const std::string& element) { return preferences.InterestIn(element); };
    diary.BeginEvening(day);
    preferences.ChooseActivity(random);
    RaceCounter races;
    EXPECT_TRUE(player.PlayUntil([&] {
      const bool hasRaceEnded = races.Update();
      if (hasRaceEnded) {
        player.HalveBoredom();
        preferences.ChooseActivity(random);
      }
      return diary.Time() > duration && IsAtHome();
    })) << player.DescribeScreen();
    std::cout << "day " << day << ": " << NewPlayer::DescribeProgress() << std::endl;
    driver.reset();
    player.Quit();
  }

 private:
  // Runs one frame.
  void DriveAndNote(double seconds) {
    const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
    const ENGINESTATE previousState = race ? race->EngineState() : ENGINESTATE::closed;
    Drive(race);
    RunFrame(seconds);
    if (race && race->EngineState() != previousState) diary.NoteRace(race->EngineState());
    const Ref<UIPopupManager> popups = UIPopupManager::InstanceOrDefault();
    if (popups && popups->CurrentPopup() && Clock::frame % 10 == 0) diary.NoteConversation(*popups->CurrentPopup());
  }

  // Steers the car during a race, and releases the controls while a popup is open. Each race has a new driver.
  void Drive(const Ref<GameEngine>& race) {
    if (!race) return driver.reset();
    const Ref<KovraEngine::DriftCar> car = GameEngine::PlayerCar();
    const bool isDriving = race->EngineState() == ENGINESTATE::running && car && !UIPopupManager::IsAnyPopupOpen();
    if (isDriving) {
      if (!driver) driver = MakeDriver();
      driver->Drive(*car);
    } else if (driver) driver->ReleaseControls();
  }

  std::unique_ptr<SimulatedPlayer> MakeDriver() {
    const float steeringError = random() % 2 ? .05f : .1f;  // the player drives some races well and some badly
    const bool avoidsDangers = random() % 2 == 0;
    const Skill average{.reactionTime = .3f, .steeringError = steeringError, .avoidsDangers = avoidsDangers, .ramsTargets = true};
    return std::make_unique<SimulatedPlayer>(SteeringMethod::Keys, 1 / 60.f, average);
  }

  Diary diary;
  Preferences preferences;
  std::mt19937 random;
  std::unique_ptr<SimulatedPlayer> driver;  // null between races
};

// Returns the number at the end of a player's folder, such as 3 for "…/day3"; 0 if there is none.
int DayOf(const std::string& folder) {
  const size_t numberStart = folder.find_last_not_of("0123456789") + 1;
  return numberStart < folder.size() ? std::stoi(folder.substr(numberStart)) : 0;
}

}  // namespace

// Only checks that each evening can be played to its end.
TEST(Week, DISABLED_EachEveningCanBePlayed) {
  const std::string album = MakeAlbum();
  const std::string game = TextVariable("PLAYER");  // "": a new game
  if (!game.empty()) ContinueGame(game);
  ExperiencedPlayer player(album + "/diary.txt", uint32_t(NumberVariable("SEED", 1)));
  const int firstDay = DayOf(game) + 1;
  const int endDay = firstDay + NumberVariable("DAYS", 7);
  for (int day = firstDay; day < endDay && !HasFailure(); ++day) {
    SetClockAhead(day - 1);
    player.PlayEvening(day);
    SaveGame(album + "/day" + std::to_string(day));
  }
}
