// The panels of conversations: what they show, and where.
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/ui/Character.h"
#include "tests/ui/dialogue/Conversation.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

// Returns the bounds of a part of the panel, in pixels.
static Box PanelPartBox(Ref<ConversationPopup> popup, const char* part) {
  // Looks up currentPanel at each call, so the box belongs to the line that is shown at that
  // moment.
  return BoxOnScreen(RectOf(*popup->currentPanel->object->FindDescendant(part)));
}

TEST_F(Conversation, ThePanelFitsTheLine) {
  auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  EXPECT_TRUE(popup->GetModuleAs<ConversationPopupDarkModule>());
  // Needed before the second line, because no conversation opens while another one is open.
  UIPopupManager::CloseAllActivePopups();
  popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Tacho_Wrenna());
  EXPECT_TRUE(popup->GetModuleAs<ConversationPopupTutorialModule>());
}

// ---- the dark panel

TEST_F(Conversation, TheSpeakerChangesSidesWithEachLine) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  // Compares the centres, so the result holds even if the two boxes overlap a little.
  const auto isSpeakerLeft = [&] { return PanelPartBox(popup, "Speaker").Center().x < PanelPartBox(popup, "Body").Center().x; };
  // The sides are compared only after the panel has settled; while its parts still move in, their
  // positions mean nothing.
  AwaitPanel();
  const bool wasLeft = isSpeakerLeft();
  popup->OnNextPressed();
  AwaitPanel();
  EXPECT_NE(isSpeakerLeft(), wasLeft);
}

TEST_F(Conversation, TheSpeakerHidesNoTextOnEitherSide) {
  constexpr float allowedOverlap = 9;  // pixels; less than a letter
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  // Measures just the width of the overlap. A speaker whose box reaches 8 pixels into the text
  // passes, one that reaches 9 pixels fails.
  const auto hiddenTextWidth = [&] { return PanelPartBox(popup, "Speaker").Intersection(PanelPartBox(popup, "Body")).Size().x; };
  AwaitPanel();
  EXPECT_LT(hiddenTextWidth(), allowedOverlap);
  // The next line puts the speaker on the other side, so the second measurement covers that side.
  popup->OnNextPressed();
  AwaitPanel();
  EXPECT_LT(hiddenTextWidth(), allowedOverlap);
}

// In landscape, the results screen leaves little room for the panel. The role must not be broken into single letters.
TEST_F(Conversation, WritesTheRoleInOneLineEvenInANarrowPanel) {
  // Comes first, so that the place and the panel are laid out for landscape from the start.
  ResizeScreen(landscapeScreen);
  // The last two numbers are the size: the panel gets 811 by 390, which is narrow for a speaker
  // beside a text.
  Templates::SetText("test/place", R"({ "rect": ["bottom-left", 72, 204, 811, 390] })");
  const Ref<RectTransform> place = RectOf(Templates::Make("test/place", screens->Canvas()->object));
  const Row<DMissionDialogue> line = Data_Missions::MissionDialogue().Story_Sarnoval5_Win_01();
  const auto popup = ConversationPopup::ShowConversationPopup(line);
  popup->currentPanel->ChangePanelSize(place);
  Play(.2);
  const RichText& role = popup->currentPanel->object->FindDescendant("Role")->Get<TextLabel>()->Layout();
  // Both checks are needed: a role could stay in one line but be cut off, or fit by taking several
  // lines.
  EXPECT_TRUE(role.fits);
  EXPECT_EQ(role.lineCount, 1);
}

TEST_F(Conversation, StaysAtThePositionThatItsScreenProvides) {
  // The offsets are negative because they start at the top right corner and lead into the screen.
  Templates::SetText("test/place", R"({ "rect": ["top-right", -20, -300, 500, 400] })");
  const Ref<RectTransform> place = RectOf(Templates::Make("test/place", screens->Canvas()->object));
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  const auto isAtPlace = [&] { return Distance(popup->currentPanel->repositionPanel->Position(), place->Position()) < 1; };
  popup->currentPanel->ChangePanelSize(place);
  constexpr Vector2 shorterScreen{1080, 1200};
  // Portrait comes first and last, so the panel must also find its way back after the other sizes.
  for (const Vector2& size : {portraitScreen, shorterScreen, landscapeScreen, portraitScreen}) {
    ResizeScreen(size);
    Play(.2);
    EXPECT_TRUE(isAtPlace()) << size.x << " x " << size.y;
  }
  // The next line reuses the place given for the first one and must not fall back to the panel's
  // default position.
  popup->OnNextPressed();
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  EXPECT_TRUE(isAtPlace());
}

// ---- full-screen scenes

namespace {

// A scene that is being typed. A line in a dark panel follows.
struct FullScreenScene : Conversation {
  // Member initialisers run before this body, so nextLine is already set when its id is linked.
  // The popup opens last, since it reads the finished scene.
  FullScreenScene() {
    scene.en = "THE PIER|Nobody has seen the freighter since.";  // title and text
    scene.storyCharacter = Data_UI::Character().Char_Wrenna();
    scene.backgroundImage = "GreenSmoke";
    // Lines are chained by id, not by pointer. This makes the dossier line follow the scene.
    scene.nextConvo = nextLine->id;
    // The row refers to the member scene and not to a copy, so the fixture must outlive the popup.
    popup = ConversationPopup::ShowConversationPopup(Row<DConvoData>(&scene), CountClosing());
    // Stops shortly before the end of the typing. The tests therefore start with the text
    // unfinished and the button hidden.
    Play(.8);  // the typing takes about a second
  }
  Ref<SceneObject> Part(const char* name) const { return popup->currentPanel->object->FindDescendant(name); }

  DConvoData scene;
  Row<DConvoData> nextLine = Rows().Tutorial_Dossier_Intro();
  Ref<ConversationPopup> popup;
};

}  // namespace

TEST_F(FullScreenScene, ShowsPlaceSpeakerAndTexts) {
  EXPECT_THAT(
      Texts(popup->currentPanel->object), testing::IsSupersetOf({"THE PIER", "Wrenna", "Nobody has seen the freighter since."}));
  EXPECT_TRUE(Part("Place")->Get<RawImage>()->GetTexture());
  // Screen coordinates grow upwards from the bottom edge, so a top edge at 1 or less means that
  // the lower half has left the screen.
  EXPECT_LE(PanelPartBox(popup, "Lower").max.y, 1) << "the lower half of the background hasn't opened";
}

TEST_F(FullScreenScene, ShowsTheButtonAfterTheText) {
  EXPECT_FALSE(Part("NextButton")->IsActive());
  Play(3);
  EXPECT_TRUE(Part("NextButton")->IsActive());
}

TEST_F(FullScreenScene, ATapSkipsTheTyping) {
  TapAnywhere();
  // Checked without another Play: the tap itself must finish the text and bring up the button.
  EXPECT_TRUE(Part("NextButton")->IsActive());
}

TEST_F(FullScreenScene, TheButtonLeadsToTheNextLine) {
  TapAnywhere();
  Play(.5);  // the button slides in
  // Part searches the current panel. The position is read after the slide, as a tap at an earlier
  // position could miss the button.
  Tap(Part("NextButton")->Transform()->Position());
  Play(1);
  EXPECT_EQ(BodyOf(popup), nextLine->Body());
  // Going on to the next line doesn't count as closing, so the callback must not have run.
  EXPECT_EQ(closedCount, 0);
}

TEST_F(FullScreenScene, TypesTheNextSceneIfItIsClosedEarly) {
  // Turns the following line into a typed scene. This has to happen before ClosePopup, which moves
  // on to that line.
  nextLine->conversationType = DConvoData::eConversationType::Full;
  popup->ClosePopup();
  Play(.3);
  // The body already returns the whole text while it is being typed; the hidden button is what
  // shows that the typing still runs.
  EXPECT_EQ(BodyOf(popup), nextLine->Body());
  EXPECT_FALSE(Part("NextButton")->IsActive());
  Play(8);  // a long text
  EXPECT_TRUE(Part("NextButton")->IsActive()) << "the button doesn't appear after the text";
}

// ---- dossiers

namespace {

// Opens dossiers from dialogues that are built here instead of read from the sheets: the basic one
// has a fixed content, the other takes its texts by id.
struct Dossier : Conversation {
  DMissionDialogue introduction{/*dossierId=*/"Unused", /*isBasic=*/true};  // introduces the villain Brakmor, whatever the id is
  DMissionDialogue dossierOnVarsk{/*dossierId=*/"Varsk", /*isBasic=*/false};

  // Takes a reference because the row points at the dialogue itself. A temporary would be gone
  // while the popup still shows it.
  static Ref<SceneObject> Open(DMissionDialogue& dialogue) {
    return ConversationPopup::ShowConversationPopup(Row<DMissionDialogue>(&dialogue))->currentPanel->object;
  }
  static int CountFacts(Ref<SceneObject> panel) {
    // Hidden children don't count, since the number of visible facts depends on the dossier: 4 in
    // the introduction, 6 for Varsk.
    const auto isVisible = [](auto& fact) { return fact->IsActive(); };
    return int(std::ranges::count_if(panel->FindDescendant("Facts")->Children(), isVisible));
  }
};

}  // namespace

TEST_F(Dossier, IntroducesTheVillain) {
  const Ref<SceneObject> panel = Open(introduction);
  EXPECT_EQ(CountFacts(panel), 4);
  EXPECT_EQ(TextOf(panel, "Threat"), "Code Red");
}

TEST_F(Dossier, ShowsTheTextsOfItsId) {
  const Ref<SceneObject> panel = Open(dossierOnVarsk);
  EXPECT_EQ(CountFacts(panel), 6);
  EXPECT_EQ(TextOf(panel, "Threat"), "CODE BLUE");
}

TEST_F(Dossier, ShowsTheButtonAfterTheFacts) {
  for (DMissionDialogue* dialogue : {&introduction, &dossierOnVarsk}) {
    const Ref<SceneObject> button = Open(*dialogue)->FindDescendant("NextButton");
    // The button must be hidden at .5 s and visible at 2.5 s after opening, for both kinds of
    // dossier.
    Play(.5);
    EXPECT_FALSE(button->IsActive());
    Play(2);
    EXPECT_TRUE(button->IsActive());
    // Without this, the second dossier would be refused and Open would use an empty popup.
    CloseAllPopups();
  }
}

TEST_F(Dossier, TheFactsCoverNoOtherText) {
  for (DMissionDialogue* dialogue : {&introduction, &dossierOnVarsk}) {
    const Ref<SceneObject> panel = Open(*dialogue);
    // The panel stays open while the screen changes, so its layout has to follow. The loop ends in
    // portrait, where the next dossier then opens.
    for (const Vector2& size : {landscapeScreen, portraitScreen}) {
      ResizeScreen(size);
      Frames(3);
      const Box lowestFact = BoxOnScreen(RectOf(*panel->FindDescendant("Facts")->Children().back()));
      const Box textBelow = BoxOnScreen(RectOf(*panel->FindDescendant("End")));
      // With y growing upwards, the bottom of the last fact must not lie below the top of the
      // text. A fact that ends at 420 above a text that starts at 400 passes; one that ends at 390
      // fails.
      EXPECT_GE(lowestFact.min.y, textBelow.max.y) << dialogue->dossierId << ", " << size.x << " pixels wide";
    }
    CloseAllPopups();
  }
}
