// The bar with the tabs of the home screen.
#include "tests/toolkit/framework/Interface.h"
#include "ui/home/HomeScreenModule.h"
#include "ui/home/MainNav.h"

using namespace engine;
using testing::ElementsAre;

// Records how the navigation notifies it.
struct RecordingTab : HomeScreenModule {
  // One static list keeps the order of calls across the tabs, which the tests compare. It outlives
  // a test, so the fixture has to clear it.
  static inline std::vector<std::string> calls;  // of all tabs
  // Called when the tab that is already selected is chosen again.
  void OnScreenOpenedWhenAlreadyOpened() override { calls.push_back(object->name + " is open already"); }
  // In one change of tabs, the tab that leaves gets false and the one that arrives gets true.
  void OnScreenSlidingStarts(bool slideIn) override { calls.push_back(object->name + (slideIn ? " slides in" : " slides out")); }
};
REGISTER(RecordingScreen);  // the stand-in for screens in Interface.h, which each test program has to register once
// Makes the type known by its name, under which the template below uses it.
REGISTER(RecordingTab);

namespace {

// The tabs must stand in the order of MainNavModules, because the fixture collects them in this
// order and uses the enum's value as an index. The bar has its buttons and its blocker twice, for
// portrait and landscape. The linear slide of 0.4 seconds is the measure for the waiting times in
// the tests.
constexpr const char* screenWithTabs = R"({ "rect": "fill", "CanvasGroup": {}, "RecordingScreen": {}, "children": {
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

// A bar with all tabs, which are hidden at first.
struct MainNavTest : Interface {
  MainNavTest() {
    // The text has to be set under this name before Make() can build the objects from it.
    Templates::SetText("screens/Tabs", screenWithTabs);
    const Ref<SceneObject> screen = Templates::Make("screens/Tabs", screens->Canvas()->object);
    nav = screen->FindDescendant("Bar")->Get<MainNav>();
    for (auto& tab : screen->All<HomeScreenModule>(Scope::Descendants)) {
      // With every tab hidden, the first selection finds none that would have to slide out.
      tab->object->SetActive(false);
      tabs.push_back(tab);
    }
    nav->SetModules(tabs);
    // Comes last, so that neither an earlier test nor the setup leaves entries in the list.
    RecordingTab::calls.clear();
  }
  // Puts a tab in place without a slide. This adds nothing to the recorded calls, so tests use it
  // to choose their starting point.
  void Show(MainNavModules tab) { nav->SetIndex(tab, Transition::Instant); }
  // Returns in the middle of a slide: after five frames both tabs have moved, but the 0.4 seconds
  // aren't over. Tests that need the final state call AwaitEndOfSlide() next.
  void StartSlideTo(MainNavModules tab) {
    nav->SetIndex(tab, Transition::Animated);
    world::Frames(5);
  }
  void AwaitEndOfSlide() {
    ASSERT_TRUE(world::Await([&] { return !nav->IsSliding(); }));
  }
  std::vector<std::string> VisibleTabs() {
    std::vector<std::string> names;
    for (auto& tab : tabs)
      if (tab->IsVisible()) names.push_back(tab->object->name);
    return names;
  }
  // Casting the tab to an index works only while the list has the order of the enum.
  float PositionOf(MainNavModules tab) { return tabs[size_t(tab)]->RectTransform()->AnchoredPosition().x; }  // 0: fills the screen

  Ref<MainNav> nav;
  MainNav::Modules tabs;
};

}  // namespace

TEST_F(MainNavTest, TheFirstTabAppearsWithoutSliding) {
  // Asks for an animation although no tab is visible yet; there is nothing to replace, so the tab
  // has to stand in its place at once.
  nav->SetIndex(MainNavModules::Race, Transition::Animated);
  EXPECT_FALSE(nav->IsSliding());
  EXPECT_THAT(VisibleTabs(), ElementsAre("Race"));
  EXPECT_EQ(PositionOf(MainNavModules::Race), 0);
}

TEST_F(MainNavTest, TabsSlideInFromTheSideOfTheirButton) {
  Show(MainNavModules::Race);
  StartSlideTo(MainNavModules::Events);
  // During the slide both tabs are visible, listed in the order of the bar. The button for events
  // is to the right of the one for races, so the events come from positive x while the race tab
  // leaves towards negative x.
  EXPECT_THAT(VisibleTabs(), ElementsAre("Race", "Events"));
  EXPECT_LT(PositionOf(MainNavModules::Race), 0);
  EXPECT_GT(PositionOf(MainNavModules::Events), 0);
  AwaitEndOfSlide();
  EXPECT_THAT(VisibleTabs(), ElementsAre("Events"));
  EXPECT_EQ(PositionOf(MainNavModules::Events), 0);
}

TEST_F(MainNavTest, TheCallerLearnsWhenTheTabHasSlidIn) {
  Show(MainNavModules::Race);
  bool hasArrived = false;
  nav->SetIndex(MainNavModules::Events, Transition::Animated, {nav.Get(), [&] { hasArrived = true; }});
  // Checked directly after the call, to show that the callback waits for the end of the slide.
  EXPECT_FALSE(hasArrived);
  AwaitEndOfSlide();
  EXPECT_TRUE(hasArrived);
}

TEST_F(MainNavTest, NoOtherTabCanBeOpenedDuringASlide) {
  Show(MainNavModules::Race);
  StartSlideTo(MainNavModules::Events);
  // This request comes while the events are still sliding in. It must neither redirect that slide
  // nor take effect at its end.
  nav->SetIndex(MainNavModules::Store, Transition::Animated);
  AwaitEndOfSlide();
  EXPECT_THAT(VisibleTabs(), ElementsAre("Events"));
}

TEST_F(MainNavTest, TabsAreNotifiedOfSlidesAndOfRepeatedSelection) {
  Show(MainNavModules::Race);
  StartSlideTo(MainNavModules::Events);
  AwaitEndOfSlide();
  // The selected tab is chosen again, which must not start a slide: one more call is recorded, and
  // it is of the other kind.
  nav->SetIndex(MainNavModules::Events, Transition::Animated);
  EXPECT_THAT(RecordingTab::calls, ElementsAre("Race slides out", "Events slides in", "Events is open already"));
}

TEST_F(MainNavTest, IndicesWithoutATabAreIgnored) {
  Show(MainNavModules::Race);
  // With five tabs the valid indices are 0 to 4, so 9 lies beyond the end and -1 before the
  // beginning. Both bounds need a check, or the bar would reach outside its list.
  for (const int index : {9, -1}) {
    Show(MainNavModules(index));
    EXPECT_EQ(nav->GetSelectedModule(), MainNavModules::Race) << index;
  }
}

TEST_F(MainNavTest, APressSelectsATabUnlessTheBarIsLocked) {
  Show(MainNavModules::Race);
  world::Play(.5);  // until the buttons have reached their places
  const Vector2 garageButton(nav->GetButtonRT(MainNavModules::Garage)->Position());
  // The locked bar is tried first, while the race tab is still selected. The same tap then opens
  // the garage once the bar is unlocked, which proves that it hits the button and that the lock
  // was what stopped it before.
  for (const bool isLocked : {true, false}) {
    nav->SetLocked(isLocked);
    Tap(garageButton);
    world::Play(1);  // longer than a slide
    EXPECT_THAT(VisibleTabs(), ElementsAre(isLocked ? "Race" : "Garage"));
  }
}
