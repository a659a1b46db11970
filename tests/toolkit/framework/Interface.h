#pragma once
#include <any>
#include <string>
#include <vector>
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/VisibleGraphics.h"
#include "tests/World.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

// Replaces the real screens in tests. Writes to `log` which screen was opened with which history tag. Each test program needs
// REGISTER(NotingScreen) in one of its files.
class NotingScreen : public UIScreenBase {
 public:
  // Each Interface resets these variables.
  static inline std::string log;  // "HomeScreen(tag) …"
  static inline bool isRace;      // whether the Game screen shows a race, in which keys drive the car

  std::string tag;  // what it leaves in the history
  bool TakesKeys() const override { return isRace && ScreenType() == UIScreenType::Game; }
  std::any GetHistoryTag() override { return tag; }
  void ParseHistoryTag(const std::any& tag) override {
    const auto* text = std::any_cast<std::string>(&tag);  // the tags of the real screens have other types
    log += object->name + "(" + (text ? *text : "") + ") ";
  }
};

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

// A started interface with a few screens.
struct Interface : testing::Test {
  // AtOnce: the interface runs for 3 s, until the first screen is open. NotYet: no frame has run, so that the test can still change
  // something.
  enum class FirstFrame { AtOnce, NotYet };
  explicit Interface(FirstFrame first = FirstFrame::AtOnce) {
    using namespace engine;
    ResizeScreen(portraitScreen);
    NotingScreen::isRace = false;
    NotingScreen::log.clear();
    for (const std::string name : {"Loading", "Startup", "Home", "Game", "GameEnd", "Rewards", "UserStart", "UpdatingContent"})
      Templates::SetText("screens/" + name + "Screen",
          R"({ "rect": "fill", "CanvasGroup": {}, "NotingScreen": { "screenType": ")" + name + R"(" } })");
    SceneObject::Create("Timers")->Add<Timers>();
    root = Templates::Make("ui/UI", nullptr);
    screens = root->Get<UIScreenManager>();
    popups = root->Get<UIPopupManager>();
    if (first == FirstFrame::NotYet) return;
    world::Play(3);
    NotingScreen::log.clear();
  }
  void TearDown() override {  // whatever a test does, the interface must remain usable
    const bool hasScreens = screens && screens->IsEnabled();
    if (!hasScreens) return;
    EXPECT_EQ(logged.CallbackErrors(), "");
    EXPECT_TRUE(world::Await([&] { return !screens->IsInputLocked(); }, 10)) << "something holds the input";
    const auto isIdle = [] { return !Storage::User().IsLoggedIn() || !UI::Spinner::IsVisible(); };
    EXPECT_TRUE(world::Await(isIdle, 10)) << "something waits for ever";
  }

  void SignIn() {  // as a new player, with the game's own server
    bool hasSucceeded = false;
    const delegateLoaded answered(this, [&](Row<DServerCall>, int error) { hasSucceeded = error == ErrorCode::SUCCESS; });
    Storage::User().InitUserAndServer(answered);
    EXPECT_TRUE(world::Await([&] { return hasSucceeded; }));
    hasSucceeded = false;
    Storage::User().LoginGuest(answered, {.age = 30, .didConsentToGDPR = true});
    EXPECT_TRUE(world::Await([&] { return hasSucceeded; }));
    Storage::User().StoreData().SalesDisplayedAtLaunch = true;  // otherwise the sale popup would open on some days
  }

  // ---- what the screen shows
  static std::vector<std::string> Texts(engine::Ref<engine::SceneObject> object) {  // all visible texts
    std::vector<std::string> texts;
    for (auto& label : object->All<engine::TextLabel>(engine::Scope::Descendants)) texts.push_back(label->Text());
    return texts;
  }
  static std::string Shown(engine::Ref<engine::SceneObject> object) {  // all visible texts and pictures, from bottom to top
    using namespace engine;
    std::string description;
    ForEachVisible(RectOf(*object), [&](Graphic& graphic, const Box&) {
      const auto* label = dynamic_cast<TextLabel*>(&graphic);
      const std::string content = label ? label->Text() : PictureName(graphic);
      if (content.empty() || content.starts_with("shape/")) return;
      description += (description.empty() ? "" : " | ") + content + ColorSuffix(graphic.GetColor() * graphic.Multiplier());
    });
    return description;
  }
  // Returns the text of the object's descendant with this name.
  static std::string TextOf(engine::Ref<engine::SceneObject> object, const std::string& label) {
    return object->FindDescendant(label)->Get<engine::TextLabel>()->Text();
  }
  static engine::Ref<engine::Texture> AvatarIn(engine::Ref<engine::SceneObject> object) {  // avatar of the player whom a row shows
    for (auto& image : object->All<engine::RawImage>(engine::Scope::Descendants))
      if (image->object->name.ends_with("Avatar") || image->object->name == "AvatarImage") return image->GetTexture();
    return nullptr;
  }

  // ---- changing what the screen shows
  template <class T> engine::Ref<T> Create(const std::string& path) {  // creates a template on the screen
    const engine::Ref<T> component = engine::Templates::Make(path, screens->Canvas()->object)->Get<T>();
    world::Frames(2);
    return component;
  }
  void Go(UIScreenType to, const ScreenSwitchOptions& options = {}) {
    UIScreenManager::SwitchScreen(to, options);
    world::Play(.5);
  }
  void Back() {
    UIScreenManager::SwitchToPreviousScreen();
    world::Play(.5);
  }
  static void CloseAllPopups() {
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  static void SetPortrait(bool isPortrait) { ResizeScreen(isPortrait ? portraitScreen : landscapeScreen); }

  // ---- keys and fingers
  void PressEscape() {
    engine::Input::KeyDown(engine::Key::Escape);
    world::Frames(2);
    engine::Input::KeyUp(engine::Key::Escape);
    world::Frames(2);
  }
  void PressReturn() {
    engine::Input::KeyDown(engine::Key::Return);
    world::Frames(2);
    engine::Input::KeyUp(engine::Key::Return);
    world::Play(1.5);
  }
  static constexpr engine::Vector2 middle{portraitScreen.x / 2, portraitScreen.y / 2};  // only in portrait
  // Drags a finger from the middle of the screen, without lifting it.
  static void Drag(engine::Vector2 by, int frames) {
    engine::Input::TouchDown(0, middle);
    world::Frames(2);
    for (int i = 1; i <= frames; ++i) {
      engine::Input::TouchMove(0, middle + by * (float(i) / float(frames)));
      world::Frames();
    }
  }
  // Unlike TapObject, this function returns at once, so that a test can check the first frames after the tap.
  void Tap(engine::Vector2 point, int id = 0) {
    engine::Input::TouchDown(id, point);
    world::Frames(2);
    engine::Input::TouchUp(id);
    world::Frames(2);
  }

  world::CapturedLog logged;
  engine::Ref<engine::SceneObject> root;
  engine::Ref<UIScreenManager> screens;
  engine::Ref<UIPopupManager> popups;
};

// An interface without screens, for tests of single widgets.
struct BareInterface : Interface {
  BareInterface() : Interface(FirstFrame::NotYet) { screens->SetEnabled(false); }
};
