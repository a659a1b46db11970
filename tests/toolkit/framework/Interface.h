#pragma once
#include <string>
#include <vector>
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "tests/ServerAnswers.h"
#include "tests/World.h"
#include "tests/toolkit/framework/RecordingScreen.h"
#include "tests/toolkit/framework/ShownContents.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// The screens on which both layouts of the interface are tested, in pixels.
inline constexpr engine::Vector2 portraitScreen{1080, 1920}, landscapeScreen{1920, 1080};

inline void ResizeScreen(engine::Vector2 size) { engine::Screen::SetDeviceSize(int(size.x), int(size.y)); }

// Taps the first object of that name that a touch reaches, and lets the game run for this many seconds.
inline void TapObject(const std::string& name, double seconds = 1) {
  using namespace engine;
  for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
    if (rect->object->name == name && PointerDispatcher::CanTouch(*rect->object)) {
      Input::TouchDown(0, PointerDispatcher::CenterOf(*rect->object));
      world::Frames(3);
      Input::TouchUp(0);
      return world::Play(seconds);
    }
  ADD_FAILURE() << "No touch reaches an object called " << name;
}

// The interface in portrait format, with empty screens (RecordingScreen) in place of the real ones.
struct Interface : testing::Test {
  world::CapturedLog logged;
  engine::Ref<engine::SceneObject> root;
  engine::Ref<UIScreenManager> screens;
  engine::Ref<UIPopupManager> popups;

  // WithFirstScreen: the first screen is open when the test begins. BeforeFirstFrame: the test can change what the first frame
  // creates.
  enum class Start { WithFirstScreen, BeforeFirstFrame };
  explicit Interface(Start start = Start::WithFirstScreen) {
    ResizeScreen(portraitScreen);
    RecordingScreen::ReplaceScreens();
    engine::SceneObject::Create("Timers")->Add<Timers>();
    root = engine::Templates::Make("ui/UI", nullptr);
    screens = root->Get<UIScreenManager>();
    popups = root->Get<UIPopupManager>();
    if (start == Start::BeforeFirstFrame) return;
    world::Play(3);
    RecordingScreen::log.clear();  // the log of the test begins without the first screen
  }

  // Checks that the interface is still usable, whatever the test has done.
  void TearDown() override {
    const bool hasScreens = screens && screens->IsEnabled();
    if (!hasScreens) return;
    EXPECT_EQ(logged.CallbackErrors(), "");
    EXPECT_TRUE(world::Await([&] { return !screens->IsInputLocked(); }, 10)) << "something holds the input";
    const auto isIdle = [] { return !Storage::User().IsLoggedIn() || !UI::Spinner::IsVisible(); };
    EXPECT_TRUE(world::Await(isIdle, 10)) << "something waits for ever";
  }

  // Signs in as a new player, with the game's own server.
  static void SignIn() {
    AwaitSuccess([](auto onAnswer) { Storage::User().InitUserAndServer(onAnswer); });
    AwaitSuccess([](auto onAnswer) { Storage::User().LoginGuest(onAnswer, {.age = 30, .didConsentToGDPR = true}); });
    Storage::User().StoreData().SalesDisplayedAtLaunch = true;  // otherwise the sale popup would open on some days
  }

  // ---- changing what the screen shows
  // Creates a template on the screen, and returns its component of this class.
  template <class T> engine::Ref<T> Create(const std::string& path) {
    const engine::Ref<T> component = engine::Templates::Make(path, screens->Canvas()->object)->Get<T>();
    world::Frames(2);
    return component;
  }
  static void Go(UIScreenType to, const ScreenSwitchOptions& options = {}) {
    UIScreenManager::SwitchScreen(to, options);
    world::Play(.5);
  }
  static void Back() {
    UIScreenManager::SwitchToPreviousScreen();
    world::Play(.5);
  }
  static void CloseAllPopups() {
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  static void SetPortrait(bool isPortrait) { ResizeScreen(isPortrait ? portraitScreen : landscapeScreen); }

  // ---- keys
  // Presses the key for two frames, and lets the game run for this many seconds.
  static void PressKey(engine::Key key, double seconds) {
    engine::Input::KeyDown(key);
    world::Frames(2);
    engine::Input::KeyUp(key);
    world::Play(seconds);
  }
  static void PressEscape() { PressKey(engine::Key::Escape, 2 * world::frameTime); }
  static void PressReturn() { PressKey(engine::Key::Return, 1.5); }  // until the next popup is open, with a frame around a button

  // ---- fingers
  static constexpr engine::Vector2 middle = portraitScreen / 2.f;  // of the portrait screen, in pixels
  // Unlike TapObject, this function returns at once, so that a test can check the first frames after the tap.
  static void Tap(engine::Vector2 point, int finger = 0) {
    engine::Input::TouchDown(finger, point);
    world::Frames(2);
    engine::Input::TouchUp(finger);
    world::Frames(2);
  }
  // Drags a finger from the middle of the screen, and keeps it down.
  static void DragFromMiddle(engine::Vector2 distance, int frames) {
    engine::Input::TouchDown(0, middle);
    world::Frames(2);
    for (int i = 1; i <= frames; ++i) {
      engine::Input::TouchMove(0, middle + distance * (float(i) / float(frames)));
      world::Frames();
    }
  }
};

// An interface without screens, for tests of single widgets.
struct BareInterface : Interface {
  BareInterface() : Interface(Start::BeforeFirstFrame) { screens->SetEnabled(false); }
};
