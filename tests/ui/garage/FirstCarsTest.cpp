/*
 * Opens the reveal of a player's first or second car and checks whether a conversation accompanies
 * it, which buttons appear and where Next leads. FirstCar brings a new player up to the opened
 * reveal in its constructor; its tests then wait for the conversation before they look at the
 * final state. The second car is tested on WholeHome instead, with both cars already in the
 * garage.
 */
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/garage/OpenCarReveal.h"
#include "tests/ui/home/WholeHome.h"

using namespace engine;
using namespace world;
using namespace UI::Garage;

// How new players get to know their first cars. CarRevealTest.cpp tests all later cars.

// ---- the first car

namespace {

struct FirstCar : Interface {
  FirstCar() {
    SignIn();
    UserData& user = Storage::User();
    user.TutorialData().SetTutorialComplete(Tutorial::Training);
    // The car is added through a callback, and waiting for its answer ensures that the garage has
    // the car before the reveal opens.
    AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
    Go(UIScreenType::Home);
    CarRevealModule::RegisterRevealCar(Data_Cars::car().civic());
    reveal = OpenCarReveal();
  }

  bool IsShown(const char* button) const { return reveal->FindDescendant(button)->IsActive(); }

  Ref<UIPopupBase> Conversation() { return popups->GetPopupInstance(UIPopupType::Conversation); }

  // The conversation opens at the end of the animation.
  void AwaitConversation() {
    // A failed ASSERT leaves only this method; the calling test goes on.
    ASSERT_TRUE(Await([this] { return bool(Conversation()); }));
    Play(2);  // until its text has appeared
  }

  Ref<SceneObject> reveal;
};

}  // namespace

TEST_F(FirstCar, IsIntroducedByAConversation) {
  AwaitConversation();
  EXPECT_THAT(Texts(Conversation()->object), testing::Contains("STREET CAR"));
}

TEST_F(FirstCar, CanNeitherBeSkippedNorCustomized) {
  // Checked before the wait, while the animation can still run; a button missing only at its end
  // would prove little.
  EXPECT_FALSE(IsShown("SkipButton"));
  AwaitConversation();
  EXPECT_TRUE(IsShown("NextButton"));
  EXPECT_FALSE(IsShown("CustomizeButton"));
}

TEST_F(FirstCar, StaysVisibleDuringTheConversation) {
  AwaitConversation();
  for (const Vector2& size : {portraitScreen, landscapeScreen}) {
    SCOPED_TRACE("on a screen with a width of " + std::to_string(int(size.x)));
    ResizeScreen(size);
    Play(1);
    const char* freeArea = size == landscapeScreen ? "TalkLandscape" : "TalkPortrait";
    const Box areaOnScreen = BoxOnScreen(RectOf(*reveal->FindDescendant(freeArea)));
    for (auto& label : Conversation()->object->All<TextLabel>(Scope::Descendants)) {
      if (label->Text().empty()) continue;
      // Only the centre of each label has to lie in the free area, so a long text may reach beyond
      // it.
      EXPECT_TRUE(areaOnScreen.Contains(label->rect.ToScreen()(label->rect.Rect().Center()))) << label->Text();
    }
  }
}

TEST_F(FirstCar, IsFollowedByTheChoiceOfAName) {
  AwaitConversation();
  reveal->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  EXPECT_TRUE(Await([] { return UIScreenManager::NextScreen() == UIScreenType::Login; }));
  EXPECT_FALSE(Conversation());
}

// ---- the second car

// Only muscle and street cars are introduced by a conversation.
TEST_F(WholeHome, ASecondCarOfAnotherTypeIsDescribedByATextOnly) {
  for (const char* car : {"civic", "focus"}) AddCar(Data_Cars::car().Item(car));
  Go(UIScreenType::Home);
  // Only the focus is queued, so the civic, though added first, is not revealed.
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("focus"));
  const Ref<SceneObject> reveal = OpenCarReveal();
  ASSERT_TRUE(Await([&] { return reveal->FindDescendant("NextButton")->IsActive(); }));
  Play(2);  // a conversation would have opened by now
  EXPECT_FALSE(popups->GetPopupInstance(UIPopupType::Conversation));
  EXPECT_THAT(Texts(reveal), testing::Contains("<b>Superior handling</b> make Sport cars perfect for technical tracks."));
}
