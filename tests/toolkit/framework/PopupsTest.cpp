// How a popup opens and closes.
#include "tests/toolkit/framework/RecordingPopup.h"

using namespace engine;
using namespace world;

// The templates name this component as text in their JSON, so the class has to be registered under
// its name.
REGISTER(RecordingPopup);

// ---- opening

TEST_F(Popups, AreInvisibleBeforeTheyOpen) {
  // Opens the popup from a tween. Tweens run after AtFirstFrame, so the popup's own AtFirstFrame only follows in the next frame.
  Ref<RecordingPopup> news;
  Tween::Delay(.01f, {popups.Get(), [&] { news = Open(UIPopupType::News); }});
  while (!news) Frames(1);
  // The alpha belongs to the parent that the popup is placed in, not to the popup's own object.
  const auto isVisible = [&] { return news->object->Parent()->Get<CanvasGroup>()->Alpha() > 0; };
  EXPECT_FALSE(isVisible());
  Frames(1);
  EXPECT_TRUE(isVisible());
  EXPECT_LT(news->Panel()->LocalScale().x, .9f) << "the panel doesn't grow";
}

TEST_F(Popups, IgnoreTouchesWhileTheyOpenAndClose) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  const auto touched = [] { return PointerDispatcher::ObjectAt(middle)->name; };
  // The checks lie .1 s and .4 s after the opening: the panel gets no touches at the first and
  // gets them at the second.
  Play(.1);
  EXPECT_NE(touched(), "Panel");
  Play(.3);
  EXPECT_EQ(touched(), "Panel");
  news->ClosePopup();
  Frames(2);
  // The popup has to exist still, otherwise the next check would only show that a destroyed panel
  // can't be touched.
  EXPECT_TRUE(news);
  EXPECT_NE(touched(), "Panel");
}

TEST_F(Popups, OnlyOneOfATypeIsOpen) {
  const Ref<RecordingPopup> first = Open(UIPopupType::News);
  Play(.5);
  // Open returns null here, because the manager refuses a second popup of the type.
  EXPECT_FALSE(Open(UIPopupType::News));
  first->ClosePopup();
  // No time has passed since the close began, so a popup that is only fading out must not count as
  // open.
  EXPECT_TRUE(Open(UIPopupType::News)) << "a popup that is closing prevents another one";
}

TEST_F(Popups, AHintMakesRoomForAnotherPopupOfItsType) {
  const Ref<RecordingPopup> hint = Open(UIPopupType::News);
  Play(.5);
  hint->isHint = true;
  EXPECT_TRUE(Open(UIPopupType::News)) << "a hint prevents the next popup";
  // The hint is gone at once, without a frame in between.
  EXPECT_FALSE(hint);
}

// ---- delays

TEST_F(Popups, TwoDelayedPopupsLockTheInputUntilBothAppear) {
  UIPopupManager::DelayPopupShow(Open(UIPopupType::News), .3f);
  UIPopupManager::DelayPopupShow(Open(UIPopupType::Settings), .9f);
  // At .6 s the first delay is over but the second still holds its lock. At 1.2 s both are over.
  Play(.6);
  EXPECT_TRUE(screens->IsInputLocked());
  Play(.6);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Popups, CancellingADelayShowsThePopup) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  const Ref<Tween> delay = UIPopupManager::DelayPopupShow(news, 1);
  EXPECT_FALSE(news->object->IsActive());
  EXPECT_TRUE(screens->IsInputLocked());
  // Killing the tween must do what its regular end does. Otherwise the popup would stay hidden and
  // the input locked for good.
  delay->Kill();
  EXPECT_TRUE(news->object->IsActive());
  EXPECT_FALSE(screens->IsInputLocked());
}

// ---- closing

TEST_F(Popups, CannotCloseRightAfterTheyOpen) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  // After two frames the popup is in the middle of its opening, and a close is ignored rather than
  // postponed: the popup is still open after .5 s.
  Frames(2);
  news->ClosePopup();
  EXPECT_FALSE(news->IsClosing());
  Play(.5);
  EXPECT_TRUE(news->opened);
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(Popups, CanCloseBeforeTheirFirstFrame) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  // No frame has run yet, so this close comes before the opening has begun and is accepted, unlike
  // one during the opening.
  news->ClosePopup();
  Play(1);
  EXPECT_FALSE(news);
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, CanRefuseToClose) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  bool canClose = false;
  // Captures the variable by reference, so the same callback first refuses and later allows the
  // close.
  news->onCheckCanClose = [&](Ref<UIPopupBase>) { return canClose; };
  news->ClosePopup();
  EXPECT_FALSE(news->IsClosing());
  canClose = true;
  news->ClosePopup();
  EXPECT_TRUE(news->IsClosing());
}

TEST_F(Popups, CallBackOnce) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  news->ClosePopup();
  // The popup is already closing, so this call must not run the callback again; a second run would
  // give "News News ".
  news->ClosePopup();
  // A closing popup no longer counts as open, although its object exists a little longer.
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  Play(.5);
  EXPECT_FALSE(news);
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, AllCloseAtOnceNewestFirst) {
  Open(UIPopupType::News);
  Open(UIPopupType::Conversation);
  Open(UIPopupType::Settings);
  // The popups opened as News, Conversation, Settings. News is spared, and the others call back in
  // reverse order without any time being played.
  UIPopupManager::CloseAllActivePopupsExceptType(UIPopupType::News);
  EXPECT_EQ(closed, "Settings Conversation ");
  UIPopupManager::CloseAllActivePopups();
  EXPECT_EQ(closed, "Settings Conversation News ");
  EXPECT_TRUE(popups->ActivePopups().empty());
}

// ---- when the screen changes

TEST_F(Popups, CloseWhenTheScreenChanges) {
  Go(UIScreenType::Home);
  Open(UIPopupType::News);
  Play(.5);
  Go(UIScreenType::GameEnd);
  EXPECT_TRUE(popups->ActivePopups().empty());
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, StayVisibleUntilTheLoadingScreenCoversThem) {
  Go(UIScreenType::Home);
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  UIScreenManager::SwitchScreen(UIScreenType::GameEnd);
  // During a change of screens, the popup leaves the list and calls back at once, but its object
  // stays so that the player doesn't see it vanish before the loading screen is there.
  news->ClosePopup();
  EXPECT_TRUE(popups->ActivePopups().empty());
  EXPECT_EQ(closed, "News ");
  Frames(1);
  // Stops the test if the popup is gone, since the next line uses its object.
  ASSERT_TRUE(news);
  EXPECT_TRUE(news->object->IsActive());
  Play(.5);
  EXPECT_FALSE(news);
}
