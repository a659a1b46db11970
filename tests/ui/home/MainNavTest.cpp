// The bar with the tabs of the home screen.
#include "tests/toolkit/framework/Interface.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/home/MainNav.h"

using namespace engine;
using testing::ElementsAre;

// Records the calls of the navigation.
struct RecordingTab : HomeScreenModule {
  static inline std::string calls;
  void OnScreenOpenedWhenAlreadyOpened() override { calls += object->name + " again "; }
  void OnScreenSlidingStarts(bool slideIn) override { calls += object->name + (slideIn ? " in " : " out "); }
};
REGISTER(NotingScreen);  // the stand-in for screens in Interface.h, which each test program has to register once
REGISTER(RecordingTab);

namespace {

constexpr double slideDuration = .4;  // s; has to be the duration of slideAnimation below
constexpr const char* screenWithTabs = R"({ "rect": "fill", "CanvasGroup": {}, "NotingScreen": {}, "children": {
      "Store": { "rect": "fill", "CanvasGroup": {}, "RecordingTab": {} },
      "Garage": { "rect": "fill", "CanvasGroup": {}, "RecordingTab": {} },
      "Race": { "rect": "fill", "CanvasGroup": {}, "RecordingTab": {} },
      "Events": { "rect": "fill", "CanvasGroup": {}, "RecordingTab": {} },
      "Crews": { "rect": "fill", "CanvasGroup": {}, "RecordingTab": {} },
      "Bar": {
        "rect": ["bottom", 0, 0, "100%", 144],
        "MainNav": {
          "mainNavButtons": "Portrait/*", "landscapeMainNavButtons": "Landscape/*",
          "portraitContainer": "Portrait", "landscapeContainer": "Landscape",
          "navBlocker": "PortraitBlocker", "landscapeNavBlocker": "LandscapeBlocker",
          "slideAnimation": { "curve": "Linear", "duration": 0.4 } },
        "children": {
          "Portrait": { "use": "home/nav-buttons" }, "Landscape": { "use": "home/nav-buttons" },
          "PortraitBlocker": { "rect": "fill", "Image": {} }, "LandscapeBlocker": { "rect": "fill", "Image": {} } } } } })";

// A bar with five tabs, in the order of MainNavModules: store, garage, race, events, crews.
struct MainNavTest : Interface {
  MainNavTest() {
    Templates::SetText("screens/Tabs", screenWithTabs);
    const Ref<SceneObject> screen = Templates::Make("screens/Tabs", screens->Canvas()->object);
    nav = screen->FindDescendant("Bar")->Get<MainNav>();
    for (auto& tab : screen->All<HomeScreenModule>(Scope::Descendants)) {
      tab->object->SetActive(false);
      tabs.push_back(tab);
    }
    nav->SetModules(tabs);
    RecordingTab::calls.clear();
  }
  std::vector<std::string> VisibleTabs() {
    std::vector<std::string> names;
    for (auto& tab : tabs)
      if (tab->IsVisible()) names.push_back(tab->object->name);
    return names;
  }
  float PositionOf(MainNavModules tab) { return tabs[size_t(tab)]->RectTransform()->AnchoredPosition().x; }

  Ref<MainNav> nav;
  MainNav::Modules tabs;
};

}  // namespace

TEST_F(MainNavTest, TheFirstTabAppearsWithoutSliding) {
  nav->SetIndex(MainNavModules::Race, Transition::Animated);
  EXPECT_THAT(VisibleTabs(), ElementsAre("Race"));
  EXPECT_EQ(PositionOf(MainNavModules::Race), 0);
  EXPECT_EQ(RecordingTab::calls, "");
}

TEST_F(MainNavTest, TabsSlideInFromTheSideOfTheirButton) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  world::Play(slideDuration / 2);
  EXPECT_THAT(VisibleTabs(), ElementsAre("Race", "Events"));
  EXPECT_LT(PositionOf(MainNavModules::Race), 0);
  EXPECT_GT(PositionOf(MainNavModules::Events), 0);
  world::Play(slideDuration);
  EXPECT_THAT(VisibleTabs(), ElementsAre("Events"));
  EXPECT_EQ(PositionOf(MainNavModules::Events), 0);
}

TEST_F(MainNavTest, NoOtherTabCanBeOpenedDuringASlide) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  world::Play(slideDuration / 2);
  nav->SetIndex(MainNavModules::Store, Transition::Animated);
  world::Play(slideDuration);
  EXPECT_THAT(VisibleTabs(), ElementsAre("Events"));
}

TEST_F(MainNavTest, TabsAreNotifiedOfSlidesAndOfRepeatedPresses) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  world::Play(slideDuration + .2);
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  EXPECT_EQ(RecordingTab::calls, "Race out Events in Events again ");
}

TEST_F(MainNavTest, IndicesWithoutATabAreIgnored) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  for (const int index : {9, -1}) {
    nav->SetIndex(MainNavModules(index), Transition::Instant);
    EXPECT_EQ(nav->GetSelectedModule(), MainNavModules::Race) << index;
  }
}

TEST_F(MainNavTest, APressSelectsATabUnlessTheBarIsLocked) {
  nav->SetIndex(MainNavModules::Race, Transition::Instant);
  world::Play(slideDuration + .2);
  const Vector2 garageButton(nav->GetButtonRT(MainNavModules::Garage)->Position());
  for (const bool isLocked : {true, false}) {
    nav->SetLocked(isLocked);
    Tap(garageButton);
    world::Play(1);
    EXPECT_THAT(VisibleTabs(), ElementsAre(isLocked ? "Race" : "Garage"));
  }
}
