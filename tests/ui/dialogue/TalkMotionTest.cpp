// Compares the animations of conversations with their records in tests/ui/motion/. MotionRecorder.h explains the records.
#include "engine/interface/Controls.h"
#include "game/audio/AudioManager.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/MissionData.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/MotionRecorder.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;
using namespace UI::Popups;

namespace {

struct TalkMotions : Interface {
  TalkMotions() { KovraAudio::AudioManager::Initialize(); }  // the records also name the sounds

  // Begins a record of all popups.
  void StartRecording(eShape shape) {
    SetPortrait(shape == eShape::Portrait);
    world::Frames(3);
    const Ref<SceneObject> container = popups->PopupContainer()->object;
    const std::vector<Ref<SceneObject>> recordedObjects{container};
    motion.emplace(recordedObjects, /*shaken=*/container);
    motion->recordsPositions = true;
  }
  // Records the changes in the time after an action.
  void Record(const std::string& title, float seconds, const std::function<void()>& action) {
    const int tenths = int(std::lround(seconds * 10));
    motion->RecordAct(title, tenths, action, &RunAtUsualFrameRate);
  }
  static void RunAtUsualFrameRate(float seconds) { world::Frames(int(std::lround(seconds * 60)), /*elapsed=*/1 / 60.); }
  Ref<ConversationPopup> Popup() const { return popups->CurrentPopup().As<ConversationPopup>(); }

  std::optional<MotionRecorder> motion;
};

}  // namespace

TEST_F(TalkMotions, OfAConversation) {
  DConvoData line;
  line.conversationType = DConvoData::eConversationType::DarkTop;
  line.en = "THE {1}|Take down {0} of them.|";  // heading, text, button
  line.storyCharacter = Data_UI::Character().Char_Wrenna();
  line.nextConvo = Data_UI::TutorialPopup().Tutorial_Dossier_Intro()->id;
  const ConversationPopup::Params placeholders{"3", "PIER"};
  for (const eShape shape : {eShape::Portrait, eShape::Landscape}) {
    StartRecording(shape);
    Record("the panel opens", 1.5f,
        [&] { ConversationPopup::ShowConversationPopup(Row<DConvoData>(&line), /*closed=*/nullptr, placeholders); });
    Record("the next line", 1.5f, [&] { Popup()->OnNextPressed(); });
    Record("the panel closes", 1, [&] { Popup()->OnNextPressed(); });
    motion->Compare(shape == eShape::Portrait ? "talk" : "talk_wide");
  }
}

// A ShowcaseLine has no dark background, since the track is visible behind it.
TEST_F(TalkMotions, OfATalkBeforeARace) {
  StartRecording(eShape::Portrait);
  Record("the panel opens", 1.5f, [] {
    const ShowcaseLine line{Row<DMissionDialogue>(Data_Missions::MissionDialogue().Filler_Duradizeva_Start()), {"15"}};
    UIPopupManager::Open(UIPopupType::Conversation, line, nullptr);
  });
  motion->Compare("talk_before_race");
}

TEST_F(TalkMotions, OfADossier) {
  // With isBasic, the panel introduces Brakmor, the villain of the story, and ignores the id.
  DMissionDialogue introduction(/*dossierId=*/"Unused", /*isBasic=*/true);
  DMissionDialogue dossier(/*dossierId=*/"Varsk", /*isBasic=*/false);
  Clock::SetUtcTicks(638'000'000'000'000'000);  // the dossier shows the date
  StartRecording(eShape::Portrait);
  for (auto& [title, dialogue] : {std::pair("the introduction", &introduction), {"a dossier", &dossier}}) {
    Record(title, 2.5f, [&] { ConversationPopup::ShowConversationPopup(Row<DMissionDialogue>(dialogue)); });
    CloseAllPopups();
  }
  motion->Compare("dossier");
}

// ---- full-screen scenes

TEST_F(TalkMotions, OfAScene) {
  DConvoData scene;
  scene.en = "THE PIER|Nobody has seen it.";
  scene.storyCharacter = Data_UI::Character().Char_Wrenna();
  scene.backgroundImage = "GreenSmoke";
  StartRecording(eShape::Landscape);
  Record("the scene opens", 2, [&] { ConversationPopup::ShowConversationPopup(Row<DConvoData>(&scene)); });
  Record("the scene closes", .5f, [&] { Popup()->OnNextPressed(); });

  const Row<DMission> row = Data_Missions::StoryMissions().Campaign_Chapter02_Mission_05();
  const auto mission = MakeShared<MissionData>(/*slot=*/0, row, /*seed=*/1, /*difficulty=*/.5f);
  // No conversation opens the panel for missions yet, so the test creates it.
  const auto recordMissionPanel = [&](const char* title, const auto& dialogue) {
    Ref<ConversationPopupBaseModule> panel;
    Record(title, 2, [&] {
      panel = Templates::Make("dialogue/Mission", popups->PopupContainer()->object)->Get<ConversationPopupBaseModule>();
      panel->SetVisible(true, Transition::Instant);
      panel->ParseData({mission, dialogue}, /*params=*/{});
      panel->AnimateIn();
    });
    panel->object->Destroy();
    world::Frames(2);
  };
  recordMissionPanel("a briefing", mission->GetMissionStartDialogue());
  recordMissionPanel("a comment on the win", mission->GetMissionWinDialogue());
  motion->Compare("scene");
}

// ---- the finger

// The finger comes from the side where there is room.
TEST_F(TalkMotions, OfTheFingerThatPoints) {
  StartRecording(eShape::Portrait);
  for (const std::string place : {"top", "right", "bottom-left"}) {
    Templates::SetText("test/start", R"({ "use": "widgets/button", "rect": [")" + place + R"(", 0, 0, 400, 120] })");
    const Ref<SceneObject> button = Templates::Make("test/start", screens->Canvas()->object);
    Record("button at the " + place, 1.5f, [&] { ConversationPopup::ShowFingerPopup(RectOf(button)); });
    Record("the button is pressed", .5f, [&] { Popup()->SetTutorialConditionMet(); });
    button->Destroy();
  }
  motion->Compare("finger");
}
