#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/UIModuleGroup.h"

using namespace engine;
using namespace world;

namespace {

struct Page : UIModule {};

struct Modules : Interface {
  Modules() {
    group->AddModule(a);
    group->AddModule(b);
  }
  Ref<Page> MakePage() {
    const Ref<SceneObject> page = SceneObject::Create("Page", root);
    page->Add<CanvasGroup>();
    return page->Add<Page>();
  }
  const Ref<UIModuleGroup> group = Make<UIModuleGroup>();
  const Ref<Page> a = MakePage();
  const Ref<Page> b = MakePage();
};

TEST_F(Modules, AreAddedToTheirGroupOnce) {
  group->AddModule(a);
  EXPECT_EQ(group->ModulesCount(), 2);
  EXPECT_EQ(group->CurrentModule(), a);
  EXPECT_FALSE(group->GetModule(2));
  EXPECT_FALSE(group->GetModule(-1));
}

TEST_F(Modules, OnlyOneOfAGroupIsShown) {
  int opened = 0, closed = 0;
  const Subscription opening = a->onOpened.Add([&] { ++opened; }), closing = a->onClosed.Add([&] { ++closed; });
  b->SetVisible(true, Transition::Instant);
  EXPECT_FALSE(a->IsVisible());
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(group->CurrentModule(), b);
  a->SetVisible(true, Transition::Animated);
  EXPECT_EQ(opened, 1);
  EXPECT_TRUE(a->IsOpening());
  EXPECT_TRUE(b->IsClosing());
}

TEST_F(Modules, FadeWhenTheyAreExchanged) {
  b->SetVisible(true, Transition::Instant);
  a->SetVisible(true, Transition::Animated);
  Play(.06);  // a fade takes 0.1 s, see UIModule::TransitionSpeed
  EXPECT_GT(a->CanvasGroup()->Alpha(), .3f);
  EXPECT_TRUE(b->IsVisible());
  Frames(4, .03);  // waits until the fade has ended
  EXPECT_TRUE(a->IsVisibleAndNotTransitioning());
  EXPECT_FALSE(b->IsVisible());
  EXPECT_EQ(a->CanvasGroup()->Alpha(), 1) << "above 1, translucent parts would hide what lies behind them";
  b->SetVisible(false, Transition::Animated);
  EXPECT_FALSE(b->IsTransitioning()) << "a hidden module stays as it is";
}

TEST_F(Modules, CloseAtOnceWhileTheirParentIsHidden) {
  b->SetVisible(true, Transition::Instant);
  root->SetActive(false);
  b->SetVisible(false, Transition::Animated);
  EXPECT_FALSE(b->IsOpen());
  root->SetActive(true);
  EXPECT_FALSE(b->IsVisible());
}

}  // namespace
