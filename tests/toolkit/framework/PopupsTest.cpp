#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"
using namespace engine;
using namespace world;
using UI::Popups::MessagePopup;

namespace {

class NotingPopup : public UIPopupBase {
 public:
  void Begin(ClosedCallback callback) { OnInitialise(std::move(callback)); }
  void OnPopupOpened() override { opened = true; }
  bool IsReplaceable() const override { return isHint; }
  bool opened = false;
  bool isHint = false;
};
REGISTER(NotingPopup);

struct Popups : Interface {
  Popups() : Interface(false) {
    root->Destroy();
    for (const char* name : {"News", "Conversation", "Settings"})
      Templates::SetText(std::string("popups/") + name + "Popup",
          R"({ "rect": "fill", "NotingPopup": {}, "children": {
                                "Bg": { "Image": {} }, "Panel": { "rect": ["center", 0, 0, 400, 400], "Image": {} } } })");
    root = Templates::Make("ui/UI", nullptr);
    screens = root->Get<UIScreenManager>();
    popups = root->Get<UIPopupManager>();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();  // during the tutorial, a touch beside a popup doesn't close it
    Play(3);
  }
  Ref<NotingPopup> Open(UIPopupType type) {
    auto popup = UIPopupManager::CreatePopup<NotingPopup>(type);
    if (popup)
      popup->Begin(
          {popups.Get(), [this, type](Ref<UIPopupBase>) { closed += std::string(EnumNames<UIPopupType>::Of(type)) + " "; }});
    return popup;
  }
  std::string closed;
};

}  // namespace

TEST_F(Popups, CannotCloseRightAfterTheyOpen) {
  const Ref<NotingPopup> news = Open(UIPopupType::News);
  Frames(2);
  news->ClosePopup();
  EXPECT_FALSE(news->IsClosing());
  Play(.5);
  EXPECT_TRUE(news->opened);
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(Popups, CloseOnceAndOnlyIfTheyMay) {
  const Ref<NotingPopup> news = Open(UIPopupType::News);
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
  const Ref<NotingPopup> first = Open(UIPopupType::News);
  Play(.5);
  EXPECT_FALSE(Open(UIPopupType::News));
  first->ClosePopup();
  const Ref<NotingPopup> second = Open(UIPopupType::News);
  EXPECT_TRUE(second) << "a popup that is closing doesn't prevent another one";
  Play(.5);
  second->isHint = true;
  EXPECT_TRUE(Open(UIPopupType::News)) << "the next popup replaces a hint";
  EXPECT_FALSE(second);
}

TEST_F(Popups, IgnoreTouchesWhileTheyOpenAndClose) {
  const Ref<NotingPopup> news = Open(UIPopupType::News);
  const auto touched = [] { return PointerDispatcher::ObjectAt({540, 960})->name; };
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
  Ref<NotingPopup> news;
  Tween::Delay(.01f, {popups.Get(), [&] { news = Open(UIPopupType::News); }});  // after the first-frame calls of that frame
  while (!news) Frames(1);
  const auto isSeen = [&] { return news->object->Parent()->Get<CanvasGroup>()->Alpha() > 0; };
  EXPECT_FALSE(isSeen());
  Frames(1);
  EXPECT_TRUE(isSeen());
  EXPECT_LT(news->Panel()->LocalScale().x, .9f);
}

TEST_F(Popups, CanCloseBeforeTheirFirstFrame) {
  const Ref<NotingPopup> news = Open(UIPopupType::News);
  news->ClosePopup();
  Play(1);
  EXPECT_FALSE(news);
  EXPECT_EQ(closed, "News ");
}

TEST_F(Popups, TouchesBesideThemCloseTheTopmostModalOne) {
  Ref<NotingPopup> news = Open(UIPopupType::News), settings = Open(UIPopupType::Settings);
  settings->SetModal(false);
  popups->SetPopupAsCurrent(news);
  popups->SetPopupAsCurrent(settings);
  settings->object->FindDescendant("Bg")->SetActive(false);
  Play(.5);
  Tap({540, 960});  // on the panel, which has no effect
  EXPECT_FALSE(news->IsClosing());
  Tap({30, 30});
  EXPECT_TRUE(news->IsClosing());
  EXPECT_FALSE(settings->IsClosing());
  Play(.5);
  EXPECT_EQ(popups->CurrentPopup(), settings);
  EXPECT_FALSE(PointerDispatcher::ObjectAt({30, 30})) << "the screen below can be touched again";
}

TEST_F(Popups, AQuestionStaysOpenAboveOthers) {
  const Ref<NotingPopup> settings = Open(UIPopupType::Settings);
  settings->SetAllowModalClickToClose(false);
  settings->object->FindDescendant("Bg")->SetActive(false);
  Play(.5);
  Tap({30, 30});
  EXPECT_FALSE(settings->IsClosing());
  const Ref<NotingPopup> news = Open(UIPopupType::News);
  popups->SetPopupAsFirst(news);  // below the popup that waits for an answer
  EXPECT_LT(news->object->Parent()->SiblingIndex(), settings->object->Parent()->SiblingIndex());
  Play(.5);
  Tap({30, 30});
  EXPECT_FALSE(news->IsClosing());
  settings->object->Destroy();  // popups may be destroyed together with their subject
  Play(.5);
  Tap({30, 30});
  EXPECT_TRUE(news->IsClosing());
}

TEST_F(Popups, TouchesBesideThemCloseNoneInTheTutorial) {
  Ref<NotingPopup> news = Open(UIPopupType::News);
  Play(.5);
  for (const int progress : {0, 99}) {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, progress, {.forceIfLess = true});
    Tap({30, 30});
    EXPECT_EQ(news->IsClosing(), progress == 99);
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
  EXPECT_EQ(closed, "Conversation ") << "the back key closes the topmost popup";
}

TEST_F(Popups, CancellingADelayShowsThePopup) {
  Ref<NotingPopup> news = Open(UIPopupType::News);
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
    Answer backAnswer;  // of the back key
  } cases[] = {{Data_UI::MessagePopup().Race_QuitRace(), true, Answer::Cancel},
      {Data_UI::MessagePopup().Store_NoInternet(), false, Answer::Confirm}};
  for (auto& [row, hasCancelButton, backAnswer] : cases) {
    Answer answer = Answer::Other;
    auto popup =
        MessagePopup::ShowMessagePopup(row, {popups.Get(), [&](Ref<UIPopupBase> p) { answer = p.As<MessagePopup>()->Response(); }});
    ASSERT_TRUE(popup);
    EXPECT_FALSE(MessagePopup::ShowMessagePopup(row, nullptr));
    EXPECT_EQ(popup->object->FindDescendant("CancelButton")->IsActive(), hasCancelButton);
    EXPECT_EQ(popup->object->FindDescendant("Title")->Get<TextLabel>()->Text(), row->NameSplit());
    Play(.5);
    PressEscape();
    popup->OnOtherPressed();  // too late
    Play(.5);
    EXPECT_EQ(answer, backAnswer);
    EXPECT_FALSE(popup);
  }
}

TEST_F(Popups, MessagesFitTheirTextsAfterARotation) {
  // By the screen's width: as opened, and after a rotation.
  std::map<int, Box> panels[2], texts[2];
  const auto boxOf = [](const Ref<UIPopupBase>& popup, const char* name) {
    const RectTransform& rect = RectOf(*popup->object->FindDescendant(name));
    return Box{Vector2(rect.Position()) - rect.Size() / 2.f, rect.Size()};
  };
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Frames(3);
    const auto popup = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), nullptr);
    Play(1);
    for (const bool isRotated : {false, true}) {
      if (isRotated) Screen::SetDeviceSize(height, width);
      Play(.2);
      panels[isRotated][Screen::Width()] = boxOf(popup, "Panel");
      texts[isRotated][Screen::Width()] = boxOf(popup, "Body");
    }
    UIPopupManager::CloseAllActivePopups();
    Play(.5);
  }
  EXPECT_TRUE(panels[0] == panels[1]);
  EXPECT_TRUE(texts[0] == texts[1]);
}

TEST_F(Popups, StayVisibleUntilTheLoadingScreenCoversThem) {
  Go(UIScreenType::Home);
  const Ref<NotingPopup> news = Open(UIPopupType::News);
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
