#include <set>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/SeriesDialogue.h"
#include "game/race/session/GameEvents.h"
#include "tests/ui/dialogue/Conversation.h"
#include "ui/dialogue/ConversationPopupDarkModule.h"
#include "ui/dialogue/ConversationPopupTutorialModule.h"

using namespace engine;
using namespace world;
using namespace UI::Popups;

// Heights on the screen, in pixels
static float UpperEdge(SceneObject& object) { return RectOf(object).ToScreen()(RectOf(object).Rect().max).y; }
static float LowerEdge(SceneObject& object) { return RectOf(object).ToScreen()(RectOf(object).Rect().min).y; }

TEST_F(Conversation, LinesFollowOneAnotherInOnePanel) {
  auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1(), CountClosing());
  ASSERT_TRUE(popup);
  EXPECT_FALSE(ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo(), CountClosing()))
      << "two conversations are open at the same time";
  Play(1.5);
  const auto panel = popup->currentPanel;
  TapAnywhere();  // this line has no button
  ASSERT_TRUE(popup);
  EXPECT_TRUE(popup->OpenedFromPreviousConversation);
  EXPECT_EQ(popup->currentPanel, panel);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  EXPECT_EQ(closedCount, 0);
  Play(1);
  TapAnywhere();
  EXPECT_FALSE(popup);
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Conversation, TheSpeakerChangesSidesWithoutHidingTheText) {
  auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  const Ref<SceneObject> panel = popup->currentPanel->object;
  constexpr float allowedOverlap = 9;  // pixels; less than a letter
  const auto bounds = [&](const char* part) { return BoxOnScreen(RectOf(*panel->FindDescendant(part))); };
  const auto hiddenTextWidth = [&] { return bounds("Speaker").Intersection(bounds("Body")).Size().x; };  // pixels
  const auto isSpeakerLeft = [&] { return bounds("Speaker").Center().x < bounds("Body").Center().x; };
  Play(1.5);
  EXPECT_LT(hiddenTextWidth(), allowedOverlap);
  const bool wasLeft = isSpeakerLeft();
  popup->OnNextPressed();
  Play(1);
  EXPECT_LT(hiddenTextWidth(), allowedOverlap);
  EXPECT_NE(isSpeakerLeft(), wasLeft);
}

TEST_F(Conversation, ClosingBeforeTheLastLineShowsTheRemainingOnes) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1(), CountClosing());
  Play(1.5);
  popup->ClosePopup();
  Play(1);
  ASSERT_TRUE(popup);
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  EXPECT_EQ(popup->object->FindDescendant("Body")->Get<TextLabel>()->Alpha(), 1);
  TapAnywhere();
  Play(1);
  EXPECT_FALSE(popup);
  EXPECT_EQ(closedCount, 1);
}

TEST_F(Conversation, ThePanelFitsTheLine) {
  auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  EXPECT_TRUE(popup->GetModuleAs<ConversationPopupDarkModule>());
  UIPopupManager::CloseAllActivePopups();
  popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Tacho_Wrenna());
  EXPECT_TRUE(popup->GetModuleAs<ConversationPopupTutorialModule>());
}

TEST_F(Conversation, TheButtonOfALessonWorksAfterItsDelay) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Tacho_Wrenna());
  const auto panel = popup->GetModuleAs<ConversationPopupTutorialModule>();
  ASSERT_TRUE(panel);
  int pressCount = 0;
  panel->SetButtonCallback({popup.Get(), [&] { ++pressCount; }})->SetButtonDelay(.75f);
  Play(.5);
  panel->OnButtonPressed();
  EXPECT_EQ(pressCount, 0);
  Play(.5);
  panel->OnButtonPressed();
  EXPECT_EQ(pressCount, 1);
}

TEST_F(Conversation, TheButtonDependsOnItsRule) {
  using enum ConversationButtonRule;
  const Row<DConvoData> withoutButton = Rows().Tutorial_EventInfo(), withButton = Rows().Tutorial_Dossier_Intro();
  struct Case {
    Row<DConvoData> row;
    ConversationButtonRule rule;
    std::string button;
  } cases[] = {
      {withButton, Default, "READ FILE"},
      {withButton, Never, ""},
      {withoutButton, Default, ""},
      {withoutButton, Always, "Continue"},
      {withoutButton, OnlyIfMultiConvo, ""},
  };
  for (auto& [row, rule, button] : cases) {
    auto popup = ConversationPopup::ShowConversationPopup(row);
    popup->ButtonRule = rule;  // can be set after creation
    Play(1.5);
    const auto shown = popup->GetModuleAs<ConversationPopupDarkModule>()->Button();
    EXPECT_EQ(shown->object->IsActive(), !button.empty());
    EXPECT_EQ(TextOf(shown->object, "Caption"), button);
    UIPopupManager::CloseAllActivePopups();
  }
}

// ---- full-screen scenes, whose text is typed until the player presses

TEST_F(Conversation, AFullScreenSceneCanBeReadOrSkipped) {
  DConvoData scene;  // outlives the popups, which refer to it
  scene.en = "THE PIER|Nobody has seen the freighter since.";
  scene.storyCharacter = Data_UI::Character().Char_Wrenna();
  scene.backgroundImage = "GreenSmoke";
  scene.nextConvo = Rows().Tutorial_Dossier_Intro()->id;
  for (const bool skipsTyping : {false, true}) {
    auto popup = ConversationPopup::ShowConversationPopup(Row<DConvoData>(&scene), CountClosing());
    const Ref<SceneObject> panel = popup->currentPanel->object, next = panel->FindDescendant("NextButton");
    Play(.8);
    EXPECT_FALSE(next->IsActive());
    if (skipsTyping) TapAnywhere();
    else Play(3);
    EXPECT_TRUE(next->IsActive());
    Play(.5);
    EXPECT_THAT(Texts(panel), testing::IsSupersetOf({"THE PIER", "Wrenna", "Nobody has seen the freighter since."}));
    EXPECT_TRUE(panel->FindDescendant("Place")->Get<RawImage>()->GetTexture());
    EXPECT_LE(UpperEdge(*panel->FindDescendant("Lower")), 1) << "the lower half of the background hasn't opened";
    Tap(next->Transform()->Position());
    Play(1);
    EXPECT_EQ(BodyOf(popup), Rows().Tutorial_Dossier_Intro()->Body());
    UIPopupManager::CloseAllActivePopups();
    Frames(2);
  }
  EXPECT_EQ(closedCount, 2);
}

TEST_F(Conversation, ASceneThatIsClosedEarlyTypesItsNextLine) {
  const Row<DConvoData> next = Rows().Tutorial_Dossier_Intro();
  next->conversationType = DConvoData::eConversationType::Full;  // makes the next line a full-screen scene, too
  DConvoData first;                                              // outlives the popup, which refers to it
  first.en = "THE PIER|Nobody has seen the freighter since.";
  first.storyCharacter = Data_UI::Character().Char_Wrenna();
  first.nextConvo = next->id;
  const auto popup = ConversationPopup::ShowConversationPopup(Row<DConvoData>(&first));
  Play(.8);
  popup->ClosePopup();
  Play(.3);
  EXPECT_EQ(BodyOf(popup), next->Body());
  const Ref<SceneObject> nextButton = popup->currentPanel->object->FindDescendant("NextButton");
  EXPECT_FALSE(nextButton->IsActive());
  Play(8);
  EXPECT_TRUE(nextButton->IsActive()) << "the button doesn't appear after the text";
}

// ---- other panels

// A basic dialogue introduces the villain Brakmor and ignores the id. Other dialogues show the dossier with this id.
TEST_F(Conversation, DossiersRevealTheirFactsAndThenTheButton) {
  DMissionDialogue introduction(/*dossierId=*/"Unused", /*isBasic=*/true), dossier(/*dossierId=*/"Varsk", /*isBasic=*/false);
  struct Case {
    DMissionDialogue* dialogue;
    int factCount;
    std::string threat;
  };
  const Case cases[] = {{.dialogue = &introduction, .factCount = 4, .threat = "Code Red"},
      {.dialogue = &dossier, .factCount = 6, .threat = "CODE BLUE"}};
  for (const auto& [dialogue, factCount, threat] : cases) {
    auto popup = ConversationPopup::ShowConversationPopup(ConversationLine(Row<DMissionDialogue>(dialogue)));
    const Ref<SceneObject> panel = popup->currentPanel->object;
    const Ref<SceneObject> next = panel->FindDescendant("NextButton");
    Play(.5);
    EXPECT_FALSE(next->IsActive());
    Play(2);
    EXPECT_TRUE(next->IsActive());
    const auto isVisible = [](auto& line) { return line->IsActive(); };
    EXPECT_EQ(std::ranges::count_if(panel->FindDescendant("Facts")->Children(), isVisible), factCount);
    EXPECT_EQ(TextOf(panel, "Threat"), threat);
    for (auto [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
      Screen::SetDeviceSize(width, height);
      Frames(3);
      EXPECT_GE(LowerEdge(*panel->FindDescendant("Facts")->Children().back()), UpperEdge(*panel->FindDescendant("End")))
          << "the facts cover the text below them: " << threat << ", " << width << " pixels wide";
    }
    UIPopupManager::CloseAllActivePopups();
    Frames(2);
  }
}

TEST_F(Conversation, StaysAtThePositionThatItsScreenProvides) {
  Templates::SetText("test/place", R"({ "rect": ["top-right", -20, -300, 500, 400] })");
  const Ref<RectTransform> place = RectOf(Templates::Make("test/place", screens->Canvas()->object));
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_UpgradeInfo_1());
  const auto isAtPlace = [&] { return Distance(popup->currentPanel->repositionPanel->Position(), place->Position()) < 1; };
  popup->currentPanel->ChangePanelSize(place);
  for (const auto& [width, height] : {std::pair(1080, 1920), {1080, 1200}, {1920, 1080}, {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Play(.2);
    EXPECT_TRUE(isAtPlace()) << width << " x " << height;
  }
  popup->OnNextPressed();
  EXPECT_EQ(BodyOf(popup), Rows().Tutorial_UpgradeInfo_2()->Body());
  EXPECT_TRUE(isAtPlace());
}

// In landscape, the results screen leaves little room for the panel. The role must not be broken into single letters.
TEST_F(Conversation, WritesTheRoleInOneLineEvenInANarrowPanel) {
  Screen::SetDeviceSize(1920, 1080);
  Templates::SetText("test/place", R"({ "rect": ["bottom-left", 72, 204, 811, 390] })");
  const Ref<RectTransform> place = RectOf(Templates::Make("test/place", screens->Canvas()->object));
  const Row<DMissionDialogue> line = Data_Missions::MissionDialogue().Story_Sarnoval5_Win_01();
  const auto popup = ConversationPopup::ShowConversationPopup(line);
  popup->currentPanel->ChangePanelSize(place);
  Play(.2);
  const RichText& role = popup->currentPanel->object->FindDescendant("Role")->Get<TextLabel>()->Layout();
  EXPECT_TRUE(role.fits);
  EXPECT_EQ(role.lineCount, 1);
}

TEST_F(Conversation, HidesWhilePaused) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_EventInfo());
  Play(1);
  GameEvents::BroadcastStateChanged({.oldState = ENGINESTATE::running, .newState = ENGINESTATE::paused});
  EXPECT_EQ(popup->RectTransform()->LocalScale().x, 0);
  GameEvents::BroadcastStateChanged({.oldState = ENGINESTATE::paused, .newState = ENGINESTATE::running});
  EXPECT_EQ(popup->RectTransform()->LocalScale().x, 1);
}

TEST_F(Conversation, TheScreenStaysDarkBetweenConversations) {
  auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  Play(1);
  popup->ClosePopup();
  EXPECT_GT(LowestBackgroundOpacityWithin(.25), .4f);
  popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_End());
  EXPECT_GT(LowestBackgroundOpacityWithin(1), .4f);
  popup->ClosePopup();
  Play(1);
  EXPECT_EQ(BackgroundOpacity(), 0);
}

TEST_F(Conversation, PortraitsMatchTheMoodOfTheLine) {
  using enum DStoryCharacter::eMood;
  auto& lines = Data_Missions::MissionDialogue();
  for (auto& [id, mood] : {std::pair("Tutorial_SpecialOps_Start_02", Calm), {"Story_Duradizeva7_Start", Grave},
           {"Tutorial_SpecialOps_Win", Glad}, {"Tutorial_SpecialOps_Lose", Sorry}, {"Tutorial_SpecialOps_Start_01", Asking},
           {"Story_Duradizeva_Start_03", Sly}, {"Tutorial_BrakmorTakedown_Win_03", Calm}})
    EXPECT_EQ(ConversationLine(lines.Item(id)).Mood(), mood) << id;
}

TEST(Moods, BelongToExistingLines) {
  auto& lines = Data_Missions::MissionDialogue();
  const Value moods = ReadJson(ReadAsset("moods.json"));
  for (auto& [mood, ids] : moods.AsMap())
    for (const Value& value : ids.AsList()) {
      const std::string& id = value.AsText();
      const bool exists = lines.Item(id) || Data_UI::SeriesDialogue().Item(id) || DConvoData::FindConversation(id) ||
          Data_UI::CarChallengeConvoPopup().Item(id);
      EXPECT_TRUE(exists) << "moods.json contains the unknown line " << id;
    }
}

TEST_F(Conversation, SpeakersMoveTheirMouthAndThenOnlyBlink) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  const Ref<RawImage> portrait = popup->object->FindDescendant("Portrait")->Get<RawImage>();
  const auto pictureCount = [&](double seconds) {
    std::set<const Texture*> pictures;
    for (double time = 0; time < seconds; time += .02) {
      RunFrame(.02);
      pictures.insert(portrait->GetTexture().Get());
    }
    return pictures.size();
  };
  EXPECT_EQ(pictureCount(.2), 1);  // while the panel opens
  EXPECT_GE(pictureCount(3), 2);   // the mouth moves
  Play(2);
  EXPECT_LE(pictureCount(6), 2);  // only blinking is left
}
