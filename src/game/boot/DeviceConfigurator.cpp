/*
 * Sets the device up once, then switches the frame rate as the game moves between menus and races.
 * The steps of AtCreation depend on each other: the quality level is chosen with the measured
 * screen size, and the target size needs both. The resolution itself changes later, in the routine
 * SetResolution. From then on GameStateChange picks the frame rate, and LimitGpuLoad uses the same
 * rate to judge the graphics card.
 */
#include "game/boot/DeviceConfigurator.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Program.h"
#include "engine/core/Register.h"
#include "engine/device/Device.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/window/Window.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"

using namespace engine;

Static<Ref<DeviceConfigurator>> DeviceConfigurator::Instance;
Static<bool> DeviceConfigurator::AllowBatterySavingMenu{false};

// ---- set-up

void DeviceConfigurator::InstantiateIfRequired() {
  if (!Instance) SceneObject::Create("DeviceConfiguration")->Add<DeviceConfigurator>();
}

std::string DeviceConfigurator::GetDeviceID() { return Device::UniqueId(); }

bool DeviceConfigurator::UsesSoftwareRendering() { return Display::CurrentKind() == Display::Kind::Window && !Display::HasGpu(); }

float DeviceConfigurator::Dpi() {
  constexpr float usualMonitorDpi = 96;
  if (Screen::Density() <= 0) return usualMonitorDpi;
  // The instance's value already contains the scale of the picture. Before there is an instance,
  // the interface scale is divided out instead.
  return Instance ? Instance->dpi : Screen::Density() / Screen::InterfaceScale();
}

void DeviceConfigurator::AtCreation() {
  // A second component removes itself before it changes anything, so the first one stays in
  // charge.
  if (Instance) return Destroy();
  Instance = this;
  object->KeepAcrossScenes();

  MeasureScreen();
  ChooseQualityIfMissing();
  ChooseTargetSize();
  StartRoutine(SetResolution());
  // The routine waits for a frame before it changes the resolution, so this first value is for the
  // full size. SetResolution calculates it again for the scaled picture.
  SetDPIBasedOnOrientation();

  ApplyTextureQuality();
  ApplyAntiAliasing(Occasion::Start);
  constexpr float minShadowDistance = 87;  // m
  ShadowDistance = std::max(minShadowDistance, engine::Quality().shadowDistance);

  defaultFrameRate = UserSettingsData::ProMotion120FPS() == 1 ? 120 : 60;
  // The state is MENU from the beginning, so without force this call would count as no change and
  // set no frame rate. It must follow the choice of defaultFrameRate.
  GameStateChange(GameState::MENU, {.force = true});
}

// Must run before the resolution is changed, or the scaled size would be taken for the full one.
// initialPixels keeps its value when the window is resized, as ApplyResolution uses it as the
// pixel budget of software rendering.
void DeviceConfigurator::MeasureScreen() {
  fullWidth = Screen::Width();
  fullHeight = Screen::Height();
  initialPixels = float(fullWidth) * float(fullHeight);
  fullSizeOrientation = Screen::Orientation();
  LogInfo("Initial Screen DPI: [" + std::to_string(Screen::Density()) + "] OriginalScreenOrientation:[" +
      std::string(EnumNames<ScreenOrientation>::Of(fullSizeOrientation)) + "] W:[" + std::to_string(fullWidth) + "] H:[" +
      std::to_string(fullHeight) + "]");
}

// ---- frame rates

void DeviceConfigurator::ChooseBatterySavingMenu() {
  constexpr int minLevelForFastMenus = 2;
  const Row<DQuality> row = UserSettingsData::Quality();
  // Both values must be good: high quality with engine level 1 still counts as slow, and so does
  // medium quality with level 3.
  const bool isSlowDevice = row->levelQuality != eLevelQuality::High || row->engineQualityLevel < minLevelForFastMenus;
  const int setting = UserSettingsData::BatterySavingMenus();
  AllowBatterySavingMenu = setting == UserSettingsData::decidedByDevice ? isSlowDevice : setting == 1;
  UserSettingsData::SetBatterySavingMode(AllowBatterySavingMenu);
  LogInfo(AllowBatterySavingMenu ? "Device Menu 30 FPS Activated" : "Device Menu Normal FPS");
}

void DeviceConfigurator::GameStateChange(GameState gameState, GameStateOptions options) {
  if (options.force) ChooseBatterySavingMenu();  // the player may have changed the setting
  if (options.force || gameState != currentGameState)
    SetTargetFrameRate(gameState == GameState::MENU && AllowBatterySavingMenu ? menuFrameRate : defaultFrameRate);

  // Replaces the state only after the comparison above. A forced call within the menu has MENU as
  // its previous state, so it doesn't count as the end of a race.
  const GameState previousState = std::exchange(currentGameState, gameState);
  const bool isRaceOver = previousState == GameState::GAME_PLAY && gameState == GameState::MENU;
  if (isRaceOver && pixelLimit.EndRace()) ApplyResolution();
}

void DeviceConfigurator::SetTargetFrameRate(int rate) {
  targetFrameRate = rate;
  Program::frameRate = rate;
}

// ---- not called by the game yet

void DeviceConfigurator::SetVSyncCount(int count) { Window::SetSwapInterval(count); }
