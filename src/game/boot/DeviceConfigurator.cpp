#include "game/boot/DeviceConfigurator.h"
#include <chrono>
#include <thread>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Program.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/device/Device.h"
#include "engine/net/Ciphers.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/window/Window.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

Static<Ref<DeviceConfigurator>> DeviceConfigurator::Instance;
Static<bool> DeviceConfigurator::AllowBatterySavingMenu{false};

static constexpr int automatic = 3, automaticEdges = 5;  // in the player's settings
static constexpr const char* qualityChosen = "QualitySet147";
// Pictures for files stay sharp.
static bool IsDrawnByProcessor() { return Display::Is() == Display::Kind::Window && !Display::HasCard(); }
// Since the last start a card's driver may have broken, or was put right. What was chosen for each of the two is kept for it.
static void SeeWhoDraws() {
  if (Display::Is() != Display::Kind::Window) return;
  constexpr const char* key = "DrawnByCard";
  const bool isByCard = Display::HasCard(), wasByCard = Storage::Get(key, isByCard);
  Storage::Set(key, isByCard);
  if (isByCard == wasByCard) return;
  const auto keptFor = [](bool card) { return card ? "QualityOfCard" : "QualityOfProcessor"; };
  Storage::Set(keptFor(wasByCard), UserSettingsData::Quality()->id);
  const std::string kept = Storage::Get(keptFor(isByCard), "");
  if (!kept.empty()) UserSettingsData::SetQualityLevel(DQuality::GetQuality(kept));
  Storage::Set(qualityChosen, !kept.empty());
}
static bool AreEdgesAutomatic() { return UserSettingsData::MSAA() == automatic || UserSettingsData::MSAA() == automaticEdges; }

void DeviceConfigurator::InstantiateIfRequired() {
  if (!Instance) SceneObject::Create("DeviceConfiguration")->Add<DeviceConfigurator>();
}
std::string DeviceConfigurator::GetDeviceID() { return Device::UniqueId(); }
float DeviceConfigurator::Dpi() {
  if (Screen::Density() <= 0) return 96;
  return Instance ? Instance->dpi : Screen::Density() / Screen::Fineness();
}

void DeviceConfigurator::AtCreation() {
  if (Instance) return Destroy();
  Instance = this;
  object->KeepAcrossScenes();
  originalWidth = Screen::Width();
  originalHeight = Screen::Height();
  pixelsAtStart = float(originalWidth) * float(originalHeight);
  originalScreenOrientation = Screen::Orientation();
  LogInfo("Initial Screen DPI: [" + std::to_string(Screen::Density()) + "] OriginalScreenOrientation:[" +
      std::string(EnumNames<ScreenOrientation>::Of(originalScreenOrientation)) + "] W:[" + std::to_string(originalWidth) + "] H:[" +
      std::to_string(originalHeight) + "]");
  SeeWhoDraws();
  if (!Storage::Get(qualityChosen, false)) CheckCPUPerformance();
  else LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(Storage::Get("QualityScore", 0)));
  ChooseTargetSize();
  StartRoutine(SetResolution());
  SetDPIBasedOnOrientation();
  isReady = true;

  Quality().level = UserSettingsData::Quality()->engineQualityLevel;
  Quality().textureLimit = UserSettingsData::Quality()->masterTextureLimit;
  ApplyEdges(true);
  defaultFrameRate = UserSettingsData::ProMotion120FPS() == 1 ? 120 : 60;
  ShadowDistance = std::max(87.f, Quality().shadowDistance);
  GameStateChange(GameState::MENU, true);
}

// ---- the processor, once for each installation and whoever draws

// Digests in 1/60 s, by the best of some milliseconds: the player waits, and others may use the processor, too.
static float Measure(Bytes (*digest)(std::string_view), int milliseconds) {
  using namespace std::chrono;
  RandomGenerator numbers;  // not the game's: nobody knows how many it takes
  int best = 0;
  for (int window = 0; window < milliseconds; ++window) {
    int count = 0;
    for (const auto end = steady_clock::now() + std::chrono::milliseconds(1); steady_clock::now() < end; ++count)
      digest(std::to_string(numbers.Value()));
    best = std::max(best, count);
  }
  return float(best) * 1000 / 60;
}

void DeviceConfigurator::CheckCPUPerformance() {
  const float score = Measure(&Sha1, 5), longer = Measure(&Sha256, 1), longest = Measure(&Sha512, 1);  // only the first one decides
  const Choice choice = IsDrawnByProcessor()
      ? QualityWithoutCard(originalWidth, originalHeight, std::thread::hardware_concurrency())
      : QualityFor(score, Main::GetSDKLevel(), originalWidth, originalHeight);
  LogWarning("[QUALITY]: " + choice.row->id + " hashes:" + std::to_string(score));
  UserSettingsData::SetQualityLevel(choice.row);
  if (choice.samples >= 0) UserSettingsData::SetMSAA(choice.samples);
  Storage::Set(qualityChosen, true);
  Storage::Set("QualityScore", int(score));
  Storage::Set("QualityTotalScore", 0);
  cpuLoadTestDone = true;
  LogInfo("DeviceConfiguration:::CalculateCPU::SHA1: " + std::to_string(score) + "\nSHA256: " + std::to_string(longer) +
      "\nSHA512: " + std::to_string(longest));
}

DeviceConfigurator::Choice DeviceConfigurator::QualityFor(float score, int systemLevel, int width, int height) {
  auto& rows = Data_Common::Quality();
  const bool isFull = systemLevel >= 24 && std::max(width, height) <= 1920;
  if (score > 3480) return {rows.High()};
  if (score > 1740) return isFull ? Choice{rows.High()} : Choice{rows.High_75p(), 2};
  if (score > 741) return isFull ? Choice{rows.Medium()} : Choice{rows.Medium_75p(), 0};
  if (score > 639) return {rows.Medium_75p(), 2};
  if (score > 258) return {rows.Low(), 0};
  return {rows.Low_75p(), 0};
}

// Only fewer pixels help there; as few as leave the road readable. All cores draw: eight make 60 frames a second of three quarters
// of the size, four make 53.
DeviceConfigurator::Choice DeviceConfigurator::QualityWithoutCard(int width, int height, unsigned cores) {
  auto& rows = Data_Common::Quality();
  return {std::max(width, height) > 1280 || cores < 6 ? rows.Low_50p() : rows.Low_75p(), 0};
}

// ---- resolution

void DeviceConfigurator::ChooseTargetSize() {
  const float scale = UserSettingsData::Quality()->resolutionScale;
  targetWidth = int(scale * float(originalWidth));
  targetHeight = int(scale * float(originalHeight));
}

Routine DeviceConfigurator::SetResolution() {
  while (!isReady) co_await NextFrame();
  while ((Screen::Width() != targetWidth || Screen::Height() != targetHeight) && Screen::Width() == originalWidth &&
      Screen::Height() == originalHeight) {
    Screen::SetResolution(targetWidth, targetHeight, Screen::IsFullScreen());
    co_await NextFrame();
  }
  SetDPIBasedOnOrientation();
  LogInfo("Screen Dimensions Post Scaling [" + std::to_string(Screen::Width()) + " : " + std::to_string(Screen::Height()) + "]");
  determinedResolution = true;
  const bool isHeldInHands = Display::Is() != Display::Kind::Window;  // a window has the shape that its player gives it
  if (!isHeldInHands || Storage::User().TutorialData().HasAknowledgedLandscape()) co_return;
  using O = ScreenOrientation;  // until the player knows that both ways work
  Screen::Allowed() = {false, false, true, true};
  const O held = Screen::Orientation();
  if (held == O::Portrait || held == O::PortraitUpsideDown)
    Screen::SetOrientation(Random::Value() < .471f ? O::LandscapeLeft : O::LandscapeRight);
}

// A window has the size that its player gives it: once it rests, the picture is made for it, not stretched. Where the processor
// draws, a large one has no more pixels than it began with.
void DeviceConfigurator::FollowWindow() {
  Vector2 size = Screen::DeviceSize();
  windowRests = size == std::exchange(window, size) ? windowRests + Clock::realDelta : 0;
  if (Screen::IsPortrait() != (size.y > size.x)) std::swap(size.x, size.y);  // the player wants that direction only
  if (!determinedResolution || windowRests < .2f || size == Vector2(originalWidth, originalHeight)) return;
  originalWidth = int(size.x);
  originalHeight = int(size.y);
  originalScreenOrientation = Screen::Orientation();
  TakePixels();
}

void DeviceConfigurator::TakePixels() {
  const Vector2 size(originalWidth, originalHeight);
  const bool isByProcessor = IsDrawnByProcessor();
  const float chosen = UserSettingsData::Quality()->resolutionScale;
  const float wanted = isByProcessor ? 1 : chosen, most = isByProcessor ? chosen * chosen * pixelsAtStart : cardPixels.Most();
  const float scale = std::min(wanted, std::sqrt(most / (size.x * size.y)));
  Screen::SetResolution(int(scale * size.x), int(scale * size.y), Screen::IsFullScreen());
  dpi = Screen::Density() * scale;
}

void DeviceConfigurator::SpareCard() {
  const Display::Counts& last = Display::Last();
  if (!determinedResolution || last.card <= 0) return;
  const float time = 1000 * float(Window::FrameTime(std::clamp(targetFrameRate, 30, 60), Window::Refresh()));
  const bool waitsForProcessor = last.card < last.milliseconds * 1.5f;
  if (cardPixels.TakeFrame(waitsForProcessor ? 0 : last.card, time, float(Screen::Width()) * float(Screen::Height()))) TakePixels();
}

static void AllowRotation(bool all) { Screen::Allowed() = {all, all, all, all}; }
void DeviceConfigurator::ToggleScreenAutoRotation() {
  if (!UserTutorialData::HasAknowledgedLandscape()) return;
  AllowRotation(Screen::DeviceRotates());
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}
void DeviceConfigurator::ToggleScreenOrientationLock(bool lockRotation) {
  if (!Screen::DeviceRotates()) return;
  AllowRotation(!lockRotation);
  Screen::SetOrientation(UserSettingsData::SavedScreenOrientation());
}

void DeviceConfigurator::SetDPIBasedOnOrientation() {
  using O = ScreenOrientation;
  const O held = originalScreenOrientation;
  const float byWidth = float(Screen::Width()) / float(std::max(originalWidth, 1));
  const float byHeight = float(Screen::Height()) / float(std::max(originalHeight, 1));
  const bool isPortrait = held == O::Portrait || held == O::PortraitUpsideDown ||
      (held != O::LandscapeLeft && held != O::LandscapeRight && Screen::IsPortrait());
  dpi = Screen::Density() * (isPortrait ? byWidth : byHeight);
}

// ---- quality

bool DeviceConfigurator::CommandLineRenderer() { return Display::IsOpen() && Display::HasCard(); }

// Where the player leaves it to the game, what it decides for all but the best pictures is stored.
void DeviceConfigurator::ApplyEdges(bool storeHigh) {
  if (!AreEdgesAutomatic()) {
    Quality().samples = UserSettingsData::MSAA();
    return;
  }
  const eLevelQuality level = UserSettingsData::Quality()->levelQuality;
  int samples = level == eLevelQuality::Medium ? 2 : 0;
  if (level == eLevelQuality::High && CommandLineRenderer() && Main::GetSDKLevel() > 22) samples = Quality().level >= 3 ? 4 : 2;
  Quality().samples = samples;
  if (storeHigh || level != eLevelQuality::High) UserSettingsData::SetMSAA(samples);
  LogInfo("Anti-Aliasing MSAA: " + std::to_string(samples));
}

void DeviceConfigurator::ChooseMenuSaving() {
  const Row<DQuality> row = UserSettingsData::Quality();
  const int chosen = UserSettingsData::BatterySavingMenus();
  AllowBatterySavingMenu =
      chosen == automatic ? row->levelQuality != eLevelQuality::High || row->engineQualityLevel < 2 : chosen == 1;
  UserSettingsData::SetBatterySavingMode(AllowBatterySavingMenu);
  LogInfo(AllowBatterySavingMenu ? "Device Menu 30 FPS Activated" : "Device Menu Normal FPS");
}

void DeviceConfigurator::SetQualityLevel() {
  Quality().level = UserSettingsData::Quality()->engineQualityLevel;
  Quality().textureLimit = UserSettingsData::Quality()->masterTextureLimit;
  if (Instance) {
    Instance->ApplyEdges(false);
    if (Instance->determinedResolution) Instance->TakePixels();
    Instance->GameStateChange(Instance->currentGameState, true);
  }
}

int DeviceConfigurator::GetDrawDistance() const {
  static constexpr int distances[] = {440, 660, 1430};  // close, medium, far
  return distances[int(UserSettingsData::Quality()->drawDistance)];
}

// ---- frame rates

void DeviceConfigurator::GameStateChange(GameState gameState, bool force) {
  if (force) ChooseMenuSaving();  // the player may have another wish now
  if (force || gameState != currentGameState)
    SetTargetFrameRate(gameState == GameState::MENU && AllowBatterySavingMenu ? menuFrameRate : defaultFrameRate);
  const bool isRaceOver = std::exchange(currentGameState, gameState) == GameState::GAME_PLAY && gameState == GameState::MENU;
  if (isRaceOver && cardPixels.EndRace()) TakePixels();
}
void DeviceConfigurator::SetTargetFrameRate(int rate) { Program::frameRate = targetFrameRate = rate; }
void DeviceConfigurator::SetVSyncCount(int count) { Window::SetFlipInterval(count); }

// ---- objects for better devices

namespace Kovra {

REGISTER(QualityEnabled);

void QualityEnabled::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_MinQuality);
}
void QualityEnabled::AtCreation() { UserSettingsData::OnQualityChanged.Add<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::AtDestruction() { UserSettingsData::OnQualityChanged.Remove<&QualityEnabled::UpdateForQuality>(this); }
void QualityEnabled::SetActiveFromQualityImmediately() { UpdateForQuality(UserSettingsData::Quality()); }

void QualityEnabled::UpdateForQuality(Row<DQuality> row) {
  if (!row || m_MinQuality == Quality::All) return object->SetActive(true);
  Quality family = Quality::All;  // the developers' own row belongs to none
  for (auto& [name, value] : EnumNames<Quality>::All())
    if (row->id.starts_with(name)) family = Quality(value);
  object->SetActive(family >= m_MinQuality);
}

}  // namespace Kovra
