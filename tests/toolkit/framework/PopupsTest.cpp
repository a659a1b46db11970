#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
using namespace engine;
using namespace world;
using UI::Popups::MessagePopup;

namespace {

class RecordingPopup : public UIPopupBase {
 public:
  void Begin(ClosedCallback callback) { OnInitialise(std::move(callback)); }
  void OnPopupOpened() override { opened = true; }
  bool IsReplaceable() const override { return isHint; }
  bool opened = false;
  bool isHint = false;
};
REGISTER(RecordingPopup);

// Creates the popups' templates. It is a base class, since they have to exist before the interface looks for them.
struct PopupTemplates {
  PopupTemplates() {
    for (const std::string name : {"News", "Conversation", "Settings"})
      Templates::SetText("popups/" + name + "Popup",
          R"({ "rect": "fill", "RecordingPopup": {}, "children": {
                 "Bg": { "Image": {} }, "Panel": { "rect": ["center", 0, 0, 400, 400], "Image": {} } } })");
  }
};

struct Popups : PopupTemplates, Interface {
  Popups() {
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // during the tutorial, a touch beside a popup doesn't close it
  }
  Ref<RecordingPopup> Open(UIPopupType type) {
    auto popup = UIPopupManager::CreatePopup<RecordingPopup>(type);
    if (popup)
      popup->Begin(
          {popups.Get(), [this, type](Ref<UIPopupBase>) { closed += std::string(EnumNames<UIPopupType>::Of(type)) + " "; }});
    return popup;
  }
  static constexpr Vector2 besidePopups{30, 30};  // pixels
  std::string closed;                             // types of the popups that have called back, in this order
};

}  // namespace

TEST_F(Popups, CannotCloseRightAfterTheyOpen) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Frames(2);
  news->ClosePopup();
  EXPECT_FALSE(news->IsClosing());
  Play(.5);
  EXPECT_TRUE(news->opened);
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(Popups, CloseOnceAndOnlyIfTheyMay) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  bool canClose = false;
  news->onCheckCanClose = [&](Ref<UIPopupBase>) { return canClose; };
  news->ClosePopup();
  EXPECT_FALSE(news->IsClosing());
  canClose = true;
  news->ClosePopup();
  news->ClosePopup();
  EXPECT_TRUE(news->IsClosing());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  Play(.5);
  EXPECT_FALSE(news);
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, OnlyOneOfATypeIsOpen) {
  const Ref<RecordingPopup> first = Open(UIPopupType::News);
  Play(.5);
  EXPECT_FALSE(Open(UIPopupType::News));
  first->ClosePopup();
  const Ref<RecordingPopup> second = Open(UIPopupType::News);
  EXPECT_TRUE(second) << "a popup that is closing prevents another one";
}

TEST_F(Popups, AHintMakesRoomForAnotherPopupOfItsType) {
  const Ref<RecordingPopup> hint = Open(UIPopupType::News);
  Play(.5);
  hint->isHint = true;
  EXPECT_TRUE(Open(UIPopupType::News)) << "a hint prevents the next popup";
  EXPECT_FALSE(hint);
}

TEST_F(Popups, TwoDelayedPopupsLockTheInputUntilBothAppear) {
  UIPopupManager::DelayPopupShow(Open(UIPopupType::News), .3f);
  UIPopupManager::DelayPopupShow(Open(UIPopupType::Settings), .9f);
  Play(.6);
  EXPECT_TRUE(screens->IsInputLocked());
  Play(.6);
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(Popups, IgnoreTouchesWhileTheyOpenAndClose) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  const auto touched = [] { return PointerDispatcher::ObjectAt(middle)->name; };
  Play(.1);
  EXPECT_NE(touched(), "Panel");
  Play(.3);
  EXPECT_EQ(touched(), "Panel");
  news->ClosePopup();
  Frames(2);
  EXPECT_TRUE(news);
  EXPECT_NE(touched(), "Panel");
}

TEST_F(Popups, AreInvisibleBeforeTheyOpen) {
  Ref<RecordingPopup> news;
  // Tweens run after AtFirstFrame, so this popup gets its own only in the next frame.
  Tween::Delay(.01f, {popups.Get(), [&] { news = Open(UIPopupType::News); }});
  while (!news) Frames(1);
  const auto isSeen = [&] { return news->object->Parent()->Get<CanvasGroup>()->Alpha() > 0; };
  EXPECT_FALSE(isSeen());
  Frames(1);
  EXPECT_TRUE(isSeen());
  EXPECT_LT(news->Panel()->LocalScale().x, .9f);
}

TEST_F(Popups, CanCloseBeforeTheirFirstFrame) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  news->ClosePopup();
  Play(1);
  EXPECT_FALSE(news);
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, TouchesBesideThemCloseTheTopmostModalOne) {
  Ref<RecordingPopup> news = Open(UIPopupType::News), settings = Open(UIPopupType::Settings);
  settings->SetModal(false);
  popups->SetPopupAsCurrent(news);
  popups->SetPopupAsCurrent(settings);
  settings->object->FindDescendant("Bg")->SetActive(false);
  Play(.5);
  Tap(middle);  // a tap on the panel has no effect
  EXPECT_FALSE(news->IsClosing());
  Tap(besidePopups);
  EXPECT_TRUE(news->IsClosing());
  EXPECT_FALSE(settings->IsClosing());
  Play(.5);
  EXPECT_EQ(popups->CurrentPopup(), settings);
  EXPECT_FALSE(PointerDispatcher::ObjectAt(besidePopups)) << "the screen below can't be touched";
}

TEST_F(Popups, AQuestionStaysOpenAboveOthers) {
  const Ref<RecordingPopup> settings = Open(UIPopupType::Settings);
  settings->SetAllowModalClickToClose(false);
  settings->object->FindDescendant("Bg")->SetActive(false);
  Play(.5);
  Tap(besidePopups);
  EXPECT_FALSE(settings->IsClosing());
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  popups->SetPopupAsFirst(news);  // moves the news below the popup that waits for an answer
  EXPECT_LT(news->object->Parent()->SiblingIndex(), settings->object->Parent()->SiblingIndex());
  Play(.5);
  Tap(besidePopups);
  EXPECT_FALSE(news->IsClosing());
  settings->object->Destroy();  // popups may be destroyed together with their subject
  Play(.5);
  Tap(besidePopups);
  EXPECT_TRUE(news->IsClosing());
}

// Conversations of a race are prepared before it, and shown later.
TEST_F(Popups, PreparedOnesAppearAbovePopupsThatOpenedMeanwhile) {
  const auto prepare = [] {
    return UIPopupManager::CreatePopup<RecordingPopup>(UIPopupType::Conversation, {.activateImmediately = false});
  };
  const auto layer = [](const Ref<RecordingPopup>& popup) { return popup->object->Parent()->SiblingIndex(); };
  const Ref<RecordingPopup> prepared = prepare();
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  popups->ActivatePopup(prepared);
  EXPECT_EQ(popups->CurrentPopup(), prepared);
  EXPECT_GT(layer(prepared), layer(news));
  prepared->object->Destroy();
  Frames(2);

  const Ref<RecordingPopup> hint = prepare();
  popups->SetPopupAsFirst(hint);  // the hint shall lie below all other popups
  popups->ActivatePopup(hint);
  EXPECT_EQ(popups->CurrentPopup(), news);
  EXPECT_LT(layer(hint), layer(news));
}

TEST_F(Popups, TouchesBesideThemCloseNoneInTheTutorial) {
  Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  constexpr int finished = 99;  // more than any tutorial has steps
  for (const int progress : {0, finished}) {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, progress, {.forceIfLess = true});
    Tap(besidePopups);
    EXPECT_EQ(news->IsClosing(), progress == finished);
  }
}

TEST_F(Popups, AllCloseAtOnceNewestFirst) {
  Open(UIPopupType::News);
  Open(UIPopupType::Conversation);
  Open(UIPopupType::Settings);
  UIPopupManager::CloseAllActivePopupsExceptType(UIPopupType::News);
  EXPECT_EQ(closed, "Settings Conversation ");
  UIPopupManager::CloseAllActivePopups();
  EXPECT_EQ(closed, "Settings Conversation News ");
  EXPECT_TRUE(popups->ActivePopups().empty());
  EXPECT_FALSE(UIPopupManager::HandleBackButton());
}

TEST_F(Popups, CloseWhenTheScreenChanges) {
  Go(UIScreenType::Home);
  Open(UIPopupType::News);
  Play(.5);
  Go(UIScreenType::GameEnd);
  EXPECT_TRUE(popups->ActivePopups().empty());
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, IgnoreTheBackKeyBehindThePauseMenu) {
  Open(UIPopupType::Settings);
  Open(UIPopupType::Conversation);
  Play(.5);
  popups->ForcePopupsToBack();
  EXPECT_FALSE(UIPopupManager::HandleBackButton());
  popups->ForcePopupsToFront();
  EXPECT_TRUE(UIPopupManager::HandleBackButton());
  Play(.5);
  EXPECT_EQ(closed, "Conversation ") << "the back key doesn't close the topmost popup";
}

TEST_F(Popups, CancellingADelayShowsThePopup) {
  Ref<RecordingPopup> news = Open(UIPopupType::News);
  Ref<Tween> delay = UIPopupManager::DelayPopupShow(news, 1);
  EXPECT_FALSE(news->object->IsActive());
  EXPECT_TRUE(screens->IsInputLocked());
  delay->Kill();
  EXPECT_TRUE(news->object->IsActive());
  EXPECT_FALSE(screens->IsInputLocked());
}

// ---- messages

TEST_F(Popups, MessagesReportThePressedButton) {
  using Answer = MessagePopup::MessageResponse;
  struct Case {
    Row<DMessageData> row;
    bool hasCancelButton;
    Answer backAnswer;  // the answer that the back key gives
  } cases[] = {{Data_UI::MessagePopup().Race_QuitRace(), true, Answer::Cancel},
      {Data_UI::MessagePopup().Store_NoInternet(), false, Answer::Confirm}};
  for (auto& [row, hasCancelButton, backAnswer] : cases) {
    Answer answer = Answer::Other;
    auto popup =
        MessagePopup::ShowMessagePopup(row, {popups.Get(), [&](Ref<UIPopupBase> p) { answer = p.As<MessagePopup>()->Response(); }});
    SCOPED_TRACE(row->id);
    ASSERT_TRUE(popup);
    EXPECT_FALSE(MessagePopup::ShowMessagePopup(row, nullptr));
    EXPECT_EQ(popup->object->FindDescendant("CancelButton")->IsActive(), hasCancelButton);
    EXPECT_EQ(popup->object->FindDescendant("Title")->Get<TextLabel>()->Text(), row->NameSplit());
    Play(.5);
    PressEscape();
    popup->OnOtherPressed();  // this press comes too late
    Play(.5);
    EXPECT_EQ(answer, backAnswer);
    EXPECT_FALSE(popup);
  }
}

// A message that was opened before a rotation looks like one that is opened after it.
TEST_F(Popups, MessagesFitTheirTextsAfterARotation) {
  using Bounds = std::array<Vector2, 4>;  // position and size of the panel, and of the text
  const auto layOut = [](const Ref<UIPopupBase>& popup) -> Bounds {
    const RectTransform &panel = RectOf(*popup->object->FindDescendant("Panel")),
                        &text = RectOf(*popup->object->FindDescendant("Body"));
    return {panel.Position(), panel.Size(), text.Position(), text.Size()};
  };
  const auto turn = [](bool isPortrait) {
    SetPortrait(isPortrait);
    Play(.2);
  };
  for (const bool isPortrait : {true, false}) {
    turn(isPortrait);
    auto popup = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), nullptr);
    Play(1);
    const Bounds openedHere = layOut(popup);
    UIPopupManager::CloseAllActivePopups();
    turn(!isPortrait);
    popup = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), nullptr);
    Play(1);
    turn(isPortrait);
    EXPECT_EQ(layOut(popup), openedHere) << (isPortrait ? "turned to portrait" : "turned to landscape");
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(Popups, StayVisibleUntilTheLoadingScreenCoversThem) {
  Go(UIScreenType::Home);
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  UIScreenManager::SwitchScreen(UIScreenType::GameEnd);
  news->ClosePopup();
  EXPECT_TRUE(popups->ActivePopups().empty());
  EXPECT_EQ(closed, "News ");
  Frames(1);
  ASSERT_TRUE(news);
  EXPECT_TRUE(news->object->IsActive());
  Play(.5);
  EXPECT_FALSE(news);
}

TEST_F(Popups, MessagesStayAboveLaterPopups) {
  Open(UIPopupType::News);
  const auto message = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), nullptr);
  Play(.5);
  Open(UIPopupType::Conversation);
  Play(.5);
  EXPECT_EQ(popups->CurrentPopup(), message);
  Tap(Vector2(message->object->FindDescendant("ConfirmButton")->Get<RectTransform>()->Position()));
  Play(.5);
  EXPECT_FALSE(message);
  EXPECT_EQ(popups->CurrentPopup()->PopupType(), UIPopupType::Conversation);
}
