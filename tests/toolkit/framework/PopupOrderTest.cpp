// Several open popups: which one lies above the others, and which one gets touches and the back key.
#include "game/data/sheets/ui/MessagePopup.h"
#include "tests/toolkit/framework/RecordingPopup.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;
using namespace world;
using UI::Popups::MessagePopup;

// Returns the popup's place among the others: the highest number is the topmost popup.
static int LayerOf(const Ref<RecordingPopup>& popup) { return popup->object->Parent()->SiblingIndex(); }

// ---- touches beside popups

TEST_F(Popups, TouchesBesideThemCloseTheTopmostModalOne) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  const Ref<RecordingPopup> settings = Open(UIPopupType::Settings);
  settings->SetModal(false);
  settings->object->FindDescendant("Bg")->SetActive(false);  // so that touches reach the news
  popups->SetPopupAsCurrent(news);
  popups->SetPopupAsCurrent(settings);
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

TEST_F(Popups, TouchesBesideThemCloseNoneInTheTutorial) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  Play(.5);
  const auto setProgress = [](int step) {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, step, {.forceIfLess = true});
  };
  setProgress(0);
  Tap(besidePopups);
  EXPECT_FALSE(news->IsClosing());
  setProgress(99);  // more than any tutorial has steps
  Tap(besidePopups);
  EXPECT_TRUE(news->IsClosing());
}

namespace {

// A popup that waits for an answer lies above the news.
struct QuestionAboveNews : Popups {
  Ref<RecordingPopup> question = Open(UIPopupType::Settings);
  Ref<RecordingPopup> news = Open(UIPopupType::News);
  QuestionAboveNews() {
    question->SetAllowModalClickToClose(false);
    popups->SetPopupAsFirst(news);  // moves the news to the bottom
    Play(.5);
  }
};

}  // namespace

TEST_F(QuestionAboveNews, TouchesCloseNeither) {
  EXPECT_LT(LayerOf(news), LayerOf(question));
  Tap(besidePopups);
  EXPECT_FALSE(question->IsClosing());
  EXPECT_FALSE(news->IsClosing());
}

TEST_F(QuestionAboveNews, TouchesCloseTheNewsOnceTheQuestionIsDestroyed) {
  question->object->Destroy();  // popups may be destroyed together with their subject
  Play(.5);
  Tap(besidePopups);
  EXPECT_TRUE(news->IsClosing());
}

// ---- popups that are prepared and shown later, such as the conversations of a race

static Ref<RecordingPopup> Prepare() {
  return UIPopupManager::CreatePopup<RecordingPopup>(UIPopupType::Conversation, {.activateImmediately = false});
}

TEST_F(Popups, PreparedOnesAppearAbovePopupsThatOpenedMeanwhile) {
  const Ref<RecordingPopup> prepared = Prepare();
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  popups->ActivatePopup(prepared);
  EXPECT_EQ(popups->CurrentPopup(), prepared);
  EXPECT_GT(LayerOf(prepared), LayerOf(news));
}

TEST_F(Popups, PreparedOnesCanAppearBelowAllOthers) {
  const Ref<RecordingPopup> news = Open(UIPopupType::News);
  const Ref<RecordingPopup> prepared = Prepare();
  popups->SetPopupAsFirst(prepared);
  popups->ActivatePopup(prepared);
  EXPECT_EQ(popups->CurrentPopup(), news);
  EXPECT_LT(LayerOf(prepared), LayerOf(news));
}

// ---- messages and the pause menu

TEST_F(Popups, MessagesStayAboveLaterPopups) {
  Open(UIPopupType::News);
  const auto message = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), nullptr);
  Play(.5);
  Open(UIPopupType::Conversation);
  Play(.5);
  EXPECT_EQ(popups->CurrentPopup(), message);
  Tap(PointerDispatcher::CenterOf(*message->object->FindDescendant("ConfirmButton")));
  Play(.5);
  EXPECT_FALSE(message);
  EXPECT_EQ(popups->CurrentPopup()->PopupType(), UIPopupType::Conversation);
}

TEST_F(Popups, TheBackKeyClosesTheTopmostOne) {
  EXPECT_FALSE(UIPopupManager::HandleBackButton()) << "a popup takes the key although none is open";
  Open(UIPopupType::Settings);
  Open(UIPopupType::Conversation);
  Play(.5);
  EXPECT_TRUE(UIPopupManager::HandleBackButton());
  Play(.5);
  EXPECT_EQ(closed, "Conversation ");
}

TEST_F(Popups, IgnoreTheBackKeyBehindThePauseMenu) {
  Open(UIPopupType::Settings);
  Play(.5);
  popups->ForcePopupsToBack();
  EXPECT_FALSE(UIPopupManager::HandleBackButton());
  popups->ForcePopupsToFront();
  EXPECT_TRUE(UIPopupManager::HandleBackButton());
}
