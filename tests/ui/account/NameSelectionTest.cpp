/*
 * Drives the popup for name and avatar through its buttons and handlers, and checks what it shows
 * and what ends up in the user's profile. The fixture opens the popup and finds its parts by their
 * names in the object tree, so the tests depend on these names. Most waiting goes through
 * world::Await with a condition, since names arrive as answers of server calls. Two tests replace
 * the server by one of their own, and must do so before the popup opens and asks for names.
 */
#include <set>
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/WireFormat.h"
#include "tests/HttpServer.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "ui/account/NameGeneratorPopup.h"

using namespace engine;
using namespace UI::Popups;

// The popup in which a player chooses name and avatar.
struct NameSelection : Interface {
  // Opens the popup, and waits for the first names.
  static Ref<NameGeneratorPopup> AskForName(bool backButtonAllowed = false) {
    // The names have arrived once BtnNext is switched on. A timeout is reported by EXPECT and not
    // ASSERT, because ASSERT can't leave a function that returns a value.
    const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, backButtonAllowed);
    EXPECT_TRUE(world::Await([&] { return popup->object->FindDescendant("BtnNext")->IsSwitchedOn(); }));
    return popup;
  }

  static void Press(Component& popup, const char* part) {  // skips the animation of the button
    // The button may sit on a child of the named part, hence the search through the descendants.
    popup.object->FindDescendant(part)->Get<KovraButton>(Scope::Descendants)->onClick();
  }

  static Ref<TextLabel> NameLabel(Component& popup, const std::string& row) {  // the label that is visible if the row is selected
    return popup.object->FindDescendant(row)->FindDescendant("OnState/Caption")->Get<TextLabel>();
  }
};

TEST_F(NameSelection, GivesThePlayerTheChosenNameAndAvatar) {
  SignIn();
  const auto popup = AskForName();
  Press(*popup, "Name3");
  EXPECT_FALSE(popup->object->FindDescendant("Name1/OnState")->IsActive()) << "two names are selected";

  // Opens the list of avatars on top of the popup, so that the back key has two things it could
  // close.
  popup->OnPressMore();
  world::Play(.5);
  PressEscape();
  world::Play(1);
  ASSERT_TRUE(popup) << "the back key closes more than the list of avatars";

  // The popup shows the next avatars of the list beside the one that is chosen here.
  constexpr int anyAvatar = 5;
  popup->object->FindDescendant("Content")->Children()[anyAvatar]->Get<KovraButton>()->onClick();
  Press(*popup, "Face2");
  world::Play(.5);
  EXPECT_GT(RectOf(*popup->object->FindDescendant("Face2/Frame")).LocalScale().x, 1.1f) << "the selected avatar isn't enlarged";

  // Name and picture are read before the confirmation, since the popup and its labels are gone
  // afterwards.
  const std::string name = NameLabel(*popup, "Name3")->Text();
  const Ref<Texture> face = popup->object->FindDescendant("Face2/Frame/Face")->Get<RawImage>()->GetTexture();
  popup->OnPressConfirm();
  // The reference turns false once the popup is destroyed.
  ASSERT_TRUE(world::Await([&] { return !popup; }));
  EXPECT_EQ(Storage::User().DisplayName(), name);
  // Compares the pictures, so the test needs no knowledge of which ID belongs to the chosen
  // avatar.
  EXPECT_EQ(Assets::LoadInBuiltAvatar(Storage::User().InBuiltAvatarID()), face);
}

TEST_F(NameSelection, LoadingMoreNamesKeepsTheSpinnerOfTheConfirmation) {
  SignIn();
  AskForName();
  const Row<DServerCall> nameRequest = Data_Common::ServerCalls().nameReserve();
  // The request must still be running here; otherwise its end couldn't hide the spinner, and the
  // test would prove nothing.
  ASSERT_TRUE(IsCallRunning(nameRequest));
  UI::Spinner::Show();  // the confirmation shows the spinner, too
  ASSERT_TRUE(world::Await([&] { return !IsCallRunning(nameRequest); }));
  // Gives the popup time to handle the answer, which is when it could hide the spinner by mistake.
  world::Frames(2);
  EXPECT_TRUE(UI::Spinner::IsVisible());
  // Matches the Show above, so that the spinner doesn't stay for what follows.
  UI::Spinner::Hide();
}

TEST_F(NameSelection, NamesScrollFromTheirPreviousPositions) {
  SignIn();
  const auto popup = AskForName();
  world::Play(1);
  const Ref<TextLabel> first = NameLabel(*popup, "Name1");
  const Ref<TextLabel> second = NameLabel(*popup, "Name2");  // selected at first
  const std::string name = second->Text();
  // The labels stay in their rows and exchange their texts, so the old position has to be noted
  // before the names change.
  const float previousY = second->rect.Position().y;

  popup->RandomiseNames();
  EXPECT_EQ(first->Text(), name);
  EXPECT_TRUE(first->object->IsActive()) << "the selection doesn't follow the name";
  EXPECT_FALSE(second->object->IsActive());
  // Right after the change, the first label starts where the second one was, so the name doesn't
  // jump. Then it scrolls up, towards greater y.
  EXPECT_NEAR(first->rect.Position().y, previousY, 2);
  world::Play(.5);
  EXPECT_GT(first->rect.Position().y, previousY + 50);
}

// Each new name appears in the third row, and the others move up.
TEST_F(NameSelection, NeverRunsOutOfNewNames) {
  SignIn();
  const auto popup = AskForName(/*backButtonAllowed=*/true);
  const auto name = [&](const char* row) { return NameLabel(*popup, row)->Text(); };
  // Starts with two rows only; the third name is added in the loop, where an insertion that fails
  // reveals a repetition.
  std::set<std::string> seen{name("Name1"), name("Name2")};
  constexpr int newNames = 70;
  static_assert(newNames > NameGeneratorPopup::MaxNames, "the popup has to remove names that the player has seen");
  for (int i = 0; i < newNames; ++i) {
    const std::string third = name("Name3");
    EXPECT_TRUE(seen.insert(third).second) << third << " appears twice";
    ASSERT_TRUE(world::Await([&] {
      // Await evaluates this repeatedly. It asks for another name only while the third row is
      // unchanged, so each round moves the names by one row.
      if (name("Name3") == third) popup->RandomiseNames();  // the next names may still be loading
      return name("Name3") != third;
    }));
    // Two steps at once would have moved this name to the first row.
    EXPECT_EQ(name("Name2"), third);
  }

  PressEscape();
  world::Play(1);
  EXPECT_FALSE(popup) << "the back key doesn't close the popup";
}

// The popup drops old names when it has more than MaxNames, but not those that the player hasn't seen.
TEST_F(NameSelection, ShowsTheFirstNamesOfALargePage) {
  // One name more than the popup keeps, all in a single answer. The list is declared before the
  // server, which refers to it, and so outlives it.
  Value::List names;
  for (int i = 0; i < NameGeneratorPopup::MaxNames + 1; ++i) names.push_back(Value::Map{{"display", "Fox" + std::to_string(i)}});
  HttpServer server;
  server.Put("/.*", [&names](const httplib::Request& request, httplib::Response& response) {
    // The answer is sealed with the session that the request names in its header, so it has to be
    // built for each request.
    const std::string session = request.get_header_value(WireFormat::sessionHeader);
    const Value answer = Value::Map{{"status", "ok"}, {"results", names}};
    response.set_content(WriteJson(Value::Map{{"p", WireFormat::Seal(answer, session)}}), WireFormat::contentType);
  });
  server.Start();
  Storage::ServerSettings().SetServerURL(server.Address() + "/");
  const auto popup = AskForName();
  EXPECT_EQ(NameLabel(*popup, "Name1")->Text(), "Fox0");
}

// Opens the popup directly, because AskForName would wait for names that don't come.
TEST_F(NameSelection, ContinuesWithoutANameIfTheServerHasNone) {
  const RefusingServer refusing;
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  const auto popup = NameGeneratorPopup::ShowNameGeneratorPopup(/*callback=*/{}, /*backButtonAllowed=*/false);

  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  // The popup stays open behind the message until the player confirms it.
  EXPECT_TRUE(popup);
  popups->GetPopupInstance<MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !popup; }));
}
