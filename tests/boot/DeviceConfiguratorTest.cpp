#include <gtest/gtest.h>
#include "engine/render/Display.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/QualityChoice.h"
#include "game/boot/QualityEnabled.h"
#include "game/data/sheets/common/Quality.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/World.h"

using namespace engine;

TEST(DeviceConfigurator, PicksAQualityForTheProcessor) {
  const struct {
    float processorScore;  // SHA-1 digests in 1/60 s
    int systemLevel;       // API level of Android
    int longerSide;        // pixels
    std::string quality;
    std::optional<int> samples;  // samples per pixel; none: the default of the quality
  } cases[] = {
      {3481, 23, 1080, "High", {}},
      {3480, 23, 1080, "High_75p", 2},
      {1741, 29, 1920, "High", {}},
      {1741, 29, 2560, "High_75p", 2},
      {1740, 23, 1080, "Medium_75p", 0},
      {742, 24, 1080, "Medium", {}},
      {741, 24, 1080, "Medium_75p", 2},
      {639, 24, 1080, "Low", 0},
      {258, 24, 1080, "Low_75p", 0},
  };
  for (auto& [processorScore, systemLevel, longerSide, quality, samples] : cases) {
    const auto choice = QualityChoice::ForProcessor(processorScore, systemLevel, longerSide);
    EXPECT_EQ(choice.row->id, quality) << "score " << processorScore;
    EXPECT_EQ(choice.samples, samples) << "score " << processorScore;
  }
}

TEST(DeviceConfigurator, KeepsThePlayersQualityAtTheNextStart) {
  world::Make<DeviceConfigurator>();
  UserSettingsData::SetQualityLevel(Data_Common::Quality().Ultra());  // this quality is never chosen automatically
  Reset();
  world::Make<DeviceConfigurator>();
  EXPECT_EQ(UserSettingsData::Quality()->id, "Ultra");
}

// A window for tests that emulate a graphics card, even one that fails.
struct WindowWithCard {
  WindowWithCard() { Display::Open(Display::Kind::Window); }
  ~WindowWithCard() {
    Display::emulatesGpu = false;
    Reset();
    Display::Close();
  }
};

TEST(DeviceConfigurator, SwitchesQualityWhenAGraphicsDriverBreaksOrIsRepaired) {
  constexpr float fastProcessor = 1e6f;  // above all limits of QualityChoice, like the processor of every computer
  const std::string cardQuality = QualityChoice::ForProcessor(fastProcessor, /*systemLevel=*/29, /*longerSide=*/1920).row->id;
  const WindowWithCard window;
  const auto restart = [](bool emulatesGpu) {  // with or without a working driver
    Reset();
    Display::emulatesGpu = emulatesGpu;  // the test has no graphics card, so software rendering takes its place
    world::Make<DeviceConfigurator>();
  };
  for (const bool emulatesGpu : {false, true, false}) {
    restart(emulatesGpu);
    EXPECT_EQ(UserSettingsData::Quality()->id == cardQuality, emulatesGpu);
  }
  // Graphics card and software rendering each keep the quality that the player chose for them.
  UserSettingsData::SetQualityLevel(Data_Common::Quality().UltraLow());
  restart(true);
  EXPECT_EQ(UserSettingsData::Quality()->id, cardQuality);
  restart(false);
  EXPECT_EQ(UserSettingsData::Quality()->id, "UltraLow");
}

TEST(DeviceConfigurator, DrawsFewerPixelsWithoutAGraphicsCard) {
  EXPECT_EQ(QualityChoice::ForSoftwareRendering(/*cores=*/8, /*longerSide=*/1280).row->id, "Low_75p");
  EXPECT_EQ(QualityChoice::ForSoftwareRendering(/*cores=*/4, /*longerSide=*/1280).row->id, "Low_50p");
  EXPECT_EQ(QualityChoice::ForSoftwareRendering(/*cores=*/8, /*longerSide=*/1920).row->id, "Low_50p");
}

// The player has chosen to draw three quarters of the width and height.
struct ReducedResolution : testing::Test {
  ReducedResolution() {
    Storage::Set("QualitySet147", true);      // as if a quality had been chosen, so that the processor isn't measured
    UserTutorialData::AknowledgeLandscape();  // allows both orientations
    UserSettingsData::SetQualityLevel(Data_Common::Quality().High_75p());
    Screen::SetDeviceSize(1280, 720);
    world::Make<DeviceConfigurator>();
    world::Play(.5f);
  }
};

TEST_F(ReducedResolution, FollowsTheWindow) {
  for (const Vector2& window : {Vector2(1280, 720), Vector2(1920, 1000), Vector2(600, 1000), Vector2(1280, 720)}) {
    Screen::SetDeviceSize(int(window.x), int(window.y));
    world::Play(.5f);
    EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), window * .75f);
  }
}

TEST_F(ReducedResolution, ChangesWithTheQuality) {
  UserSettingsData::SetQualityLevel(Data_Common::Quality().High_50p());
  world::Play(.1f);
  EXPECT_EQ(Vector2(Screen::Width(), Screen::Height()), Vector2(640, 360));
}

TEST(DeviceConfigurator, AppliesThePlayersScreenOrientation) {
  UserTutorialData::AknowledgeLandscape();
  for (const ScreenOrientation chosen : {ScreenOrientation::Portrait, ScreenOrientation::LandscapeLeft}) {
    UserSettingsData::SetSavedScreenOrientation(chosen);
    DeviceConfigurator::ToggleScreenAutoRotation();  // the game calls this at each start
    EXPECT_EQ(Screen::Orientation(), chosen);
  }
}

TEST(DeviceConfigurator, MenusSaveBatteryAtLowQuality) {
  const auto device = world::Make<DeviceConfigurator>();
  for (const bool isHighQuality : {true, false}) {
    UserSettingsData::SetQualityLevel(isHighQuality ? Data_Common::Quality().High() : Data_Common::Quality().Medium());
    device->GameStateChange(DeviceConfigurator::GameState::MENU, {.force = true});
    EXPECT_EQ(device->TargetFrameRate(), isHighQuality ? 60 : 30);
  }
}

TEST(DeviceConfigurator, ThePlayersBatterySavingSettingOnlyAffectsMenus) {
  const auto device = world::Make<DeviceConfigurator>();
  for (const bool saves : {true, false}) {
    UserSettingsData::SetBatterySavingMenus(saves);
    device->GameStateChange(DeviceConfigurator::GameState::MENU, {.force = true});
    EXPECT_EQ(device->TargetFrameRate(), saves ? 30 : 60);
    device->GameStateChange(DeviceConfigurator::GameState::GAME_PLAY);
    EXPECT_EQ(device->TargetFrameRate(), 60);
  }
}

TEST(QualityEnabled, ActivatesItsObjectFromTheMinimumQualityOn) {
  auto rain = world::Make<Kovra::QualityEnabled>();
  rain->SetMinQuality(Kovra::QualityEnabled::Quality::High);
  auto isActiveAt = [&](Row<DQuality> quality) {
    rain->UpdateForQuality(quality);
    return rain->object->IsActive();
  };
  auto& qualities = Data_Common::Quality();
  EXPECT_TRUE(isActiveAt(qualities.High_75p()));
  EXPECT_TRUE(isActiveAt(qualities.Ultra()));
  EXPECT_FALSE(isActiveAt(qualities.Medium_75p()));
  EXPECT_FALSE(isActiveAt(qualities.UltraLow())) << "UltraLow was taken for a kind of Ultra";
  EXPECT_FALSE(isActiveAt(qualities.EditorTools())) << "EditorTools belongs to no family, so it shows the least";
}
