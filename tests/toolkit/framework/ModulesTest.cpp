/*
 * Checks how the modules of a group exclude each other: showing one hides the other, either at
 * once or with a fade. Each test starts with two pages in a group, where the page added first is
 * the current one. The tests then change visibility with an instant or an animated transition, and
 * read the state directly or after playing a part of the fade.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/UIModuleGroup.h"

using namespace engine;
using namespace world;

namespace {

struct Page : UIModule {};

// A group with two modules.
struct Modules : Interface {
  // Members are initialised in this order, and the constructor body then adds the finished pages
  // to the group.
  const Ref<UIModuleGroup> group = Make<UIModuleGroup>();
  const Ref<Page> a = MakePage();
  const Ref<Page> b = MakePage();

  Modules() {
    group->AddModule(a);
    group->AddModule(b);
  }
  Ref<Page> MakePage() {
    const Ref<SceneObject> page = SceneObject::Create("Page", root);
    // The fade shows in the alpha of this component, which the tests read through the page.
    page->Add<CanvasGroup>();
    return page->Add<Page>();
  }
};

}  // namespace

TEST_F(Modules, AreAddedToTheirGroupOnce) {
  // The constructor has already added this page, so the count has to remain 2 and the valid
  // indices are 0 and 1.
  group->AddModule(a);
  EXPECT_EQ(group->ModulesCount(), 2);
  EXPECT_EQ(group->CurrentModule(), a);
  EXPECT_FALSE(group->GetModule(2));
  EXPECT_FALSE(group->GetModule(-1));
}

TEST_F(Modules, OnlyOneOfAGroupIsShown) {
  b->SetVisible(true, Transition::Instant);
  EXPECT_FALSE(a->IsVisible());
  EXPECT_EQ(group->CurrentModule(), b);
  a->SetVisible(true, Transition::Animated);
  EXPECT_TRUE(a->IsOpening());
  EXPECT_TRUE(b->IsClosing());
}

TEST_F(Modules, SendEventsWhenTheyOpenAndClose) {
  std::string events;
  const Subscription opening = a->onOpened.Add([&] { events += "opened "; });
  const Subscription closing = a->onClosed.Add([&] { events += "closed "; });
  // Showing b closes a, which gives the first event; showing a again gives the second. Both arrive
  // without any time being played.
  b->SetVisible(true, Transition::Instant);
  a->SetVisible(true, Transition::Animated);
  EXPECT_EQ(events, "closed opened ");
}

TEST_F(Modules, FadeWhenTheyAreExchanged) {
  b->SetVisible(true, Transition::Instant);
  a->SetVisible(true, Transition::Animated);
  constexpr double fadeTime = 1 / UIModule::TransitionSpeed;  // s
  // After .6 of the fade both pages are visible. The second step brings the total to 1.8 fades,
  // well past the end, where an alpha that isn't limited would exceed 1.
  Play(.6 * fadeTime);
  EXPECT_GT(a->CanvasGroup()->Alpha(), .3f);
  EXPECT_TRUE(b->IsVisible());
  Play(1.2 * fadeTime);
  EXPECT_TRUE(a->IsVisibleAndNotTransitioning());
  EXPECT_FALSE(b->IsVisible());
  EXPECT_EQ(a->CanvasGroup()->Alpha(), 1) << "above 1, translucent parts would hide what lies behind them";
}

TEST_F(Modules, AHiddenOneDoesNotFadeOut) {
  b->SetVisible(true, Transition::Instant);
  // Page a is already hidden because b is shown, so there is nothing to animate.
  a->SetVisible(false, Transition::Animated);
  EXPECT_FALSE(a->IsTransitioning());
}

TEST_F(Modules, CloseAtOnceWhileTheirParentIsHidden) {
  b->SetVisible(true, Transition::Instant);
  // Under an inactive parent the animated close has to finish immediately, or the page would
  // reappear when the parent returns.
  root->SetActive(false);
  b->SetVisible(false, Transition::Animated);
  EXPECT_FALSE(b->IsOpen());
  root->SetActive(true);
  EXPECT_FALSE(b->IsVisible());
}
