// Dialogues: ./play --demo talk:Tutorial_UpgradeInfo_1 shows a conversation, talk:people all characters, talk:moods their
// expressions, talk:drivers the portraits of players and opponents; talk:try shows any text, talk:briefing and talk:won a mission's
// panels.
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/interface/Template.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/missions/MissionData.h"
#include "tools/Fields.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/dialogue/StoryCharacterImage.h"

using namespace engine;

// position: from the parent's anchor, in units, like all sizes here
static Ref<SceneObject> AddPortrait(
    Ref<SceneObject> parent, const std::string& name, Vector2 anchor, Vector2 position, Vector2 size) {
  const Ref<SceneObject> portrait = SceneObject::Create(name, parent);
  RectOf(*portrait).SetPlace({.anchorMin = anchor, .anchorMax = anchor, .pivot = anchor, .position = position, .size = size});
  return portrait;
}
constexpr Vector2 topLeft(0, 1), topCenter(.5f, 1);

// Shows each character in each mood, blinking and talking.
static void ShowMoods(Ref<SceneObject> parent) {
  using Mood = DStoryCharacter::eMood;
  constexpr float width = 134;
  int x = 0;
  for (Row<DStoryCharacter> person : Data_UI::Character()) {
    int y = 0;
    const auto add = [&](Mood mood, std::string_view moment) {
      const Vector2 position(12 + float(x) * width, -8 - float(y) * width);
      const Ref<SceneObject> portrait = AddPortrait(parent, person->id, topLeft, position, {width, width * 1.25f});
      portrait->Add<RawImage>()->SetTexture(person->GetCharacterImage(mood, moment));
      ++y;
    };
    for (const Mood mood : {Mood::Calm, Mood::Glad, Mood::Sly, Mood::Grave, Mood::Startled, Mood::Asking, Mood::Sorry})
      add(mood, "");
    add(Mood::Glad, "_Talks");
    ++x;
  }
}

// Shows the 24 portraits that players can choose, and those of opponents below.
static void ShowDrivers(Ref<SceneObject> parent) {
  constexpr int columns = 12, playerFaces = 2 * columns;
  constexpr int firstPlayerFace = 1, firstOpponentFace = 124;  // numbers that are parts of the pictures' names
  constexpr float width = 155;
  for (int i = 0; i < 6 * columns; ++i) {
    const Vector2 position(30 + float(i % columns) * width, -30 - float(i / columns) * width);
    const Ref<SceneObject> portrait = AddPortrait(parent, "Driver", topLeft, position, Vector2(width - 8));
    const int face = i < playerFaces ? firstPlayerFace + i : firstOpponentFace + i - playerFaces;
    portrait->Add<Image>()->SetSprite("face/" + std::to_string(face));
  }
}

// Shows all characters.
static void ShowPeople(Ref<SceneObject> parent) {
  const bool isPortrait = Canvas::shape == eShape::Portrait;
  const int columns = isPortrait ? 4 : 7;
  int i = 0;
  for (Row<DStoryCharacter> person : Data_UI::Character()) {
    const float width = isPortrait ? 260 : 270;
    const float columnsFromMiddle = float(i % columns) - float(columns - 1) / 2;
    const Vector2 position(columnsFromMiddle * width, -60 - float(i / columns) * width * 1.5f);
    const Ref<SceneObject> portrait = AddPortrait(parent, person->id, topCenter, position, {width, width * 1.25f});
    portrait->Add<RawImage>()->SetTexture(person->GetCharacterImage());
    ++i;
  }
}

// Shows the panel that introduces a mission, or reports that it is won; conversations don't use it.
static void ShowMission(Ref<SceneObject> parent, bool isWon) {
  for (const Row<DMission> row : Data_Missions::StoryMissions()) {
    const auto mission = MakeShared<MissionData>(/*slot=*/0, row, /*seed=*/1, /*difficulty=*/.5f);
    const Row<DMissionDialogue> line = isWon ? mission->GetMissionWinDialogue() : mission->GetMissionStartDialogue();
    if (!line) continue;  // not all missions have a text for their end
    const auto panel = Templates::Make("dialogue/Mission", parent)->Get<UI::Popups::ConversationPopupBaseModule>();
    panel->SetVisible(true, Transition::Instant);
    panel->ParseData({mission, line}, /*params=*/{});
    return panel->AnimateIn();
  }
}

namespace {
// A window to choose a character and what they say. Optionally, every second text appears with the short animation, like the next
// text of a conversation.
class ConversationPopup_Tester : public DeveloperPanel {
 public:
  void Bind(Row<DStoryCharacter> character) {  // lets the character say the text
    convo.storyCharacter = character;
    convo.conversationType = DConvoData::eConversationType::DarkMiddle;
    convo.en = title + "|" + copy + "|" + buttonLabel;  // a conversation's text has these three parts
    if (!popup) popup = UI::Popups::ConversationPopup::ShowConversationPopup(Row<DConvoData>(&convo));
    if (!popup || !popup->currentPanel) return;  // the popup is still opening, and will show the text by itself
    popup->currentPanel->ParseData(Row<DConvoData>(&convo), /*params=*/{});
    if (isNextShort) PlayRevealShort();
    else PlayReveal();
  }
  void PlayReveal() {
    popup->currentPanel->AnimateIn();
    isNextShort = alternatesAnimations;
  }
  void PlayRevealShort() {
    popup->currentPanel->AnimateIn_Short();
    isNextShort = false;
  }
  void AtFirstFrame() override { Bind(Data_UI::Character().Item(0)); }
  void Draw() override {
    BeginToolWindow("Talk", ImVec2(0, 1));
    TextField("Title", title);
    TextField("Copy", copy);
    TextField("Button", buttonLabel);
    ImGui::Checkbox("Short animation for every second text", &alternatesAnimations);
    int i = 0;
    for (const Row<DStoryCharacter> person : Data_UI::Character()) {
      if (i % 3 != 0) ImGui::SameLine();
      if (ImGui::Button(person->id.c_str(), ImVec2(ImGui::GetFontSize() * 12, 0))) Bind(person);
      ++i;
    }
    ImGui::End();
  }

 private:
  std::string title = "Dolore magna aliqua.";
  std::string buttonLabel = "OK, Got it!";
  std::string copy =
      "Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor incididunt ut labore et dolore "
      "magna aliqua.";
  bool alternatesAnimations = true;
  bool isNextShort = false;
  DConvoData convo;
  Ref<UI::Popups::ConversationPopup> popup;
};
}  // namespace

static void ShowTester(Ref<SceneObject>) { SceneObject::Create("tester")->Add<ConversationPopup_Tester>(); }
static void ShowBriefing(Ref<SceneObject> parent) { ShowMission(parent, /*isWon=*/false); }
static void ShowWonMission(Ref<SceneObject> parent) { ShowMission(parent, /*isWon=*/true); }

static const struct {
  std::string_view name;
  void (*show)(Ref<SceneObject> parent);
  float pictureTime;  // s
} talkPages[] = {
    {"people", &ShowPeople, 1},
    {"moods", &ShowMoods, 1},
    {"drivers", &ShowDrivers, 1},
    {"try", &ShowTester, 2},
    {"briefing", &ShowBriefing, 5},
    {"won", &ShowWonMission, 5},
};

static const Demo talk("talk",
    "a conversation; talk:Tutorial_UpgradeInfo_1, talk:briefing, talk:won;\n"
    "talk:people shows the characters, talk:moods their expressions, talk:drivers the drivers' portraits;\n"
    "talk:try lets any character say any text",
    [](const std::string& choice) {
      // The choice is one of the pages above, a line of a mission, or a conversation.
      const Ref<SceneObject> backdrop = MakeInterfaceWithBackdrop();
      for (auto& [name, show, pictureTime] : talkPages)
        if (choice == name) {
          show(backdrop);
          return PictureAfter{pictureTime};
        }
      if (const Row<DMissionDialogue> dialogue = Data_Missions::MissionDialogue().Item(choice)) {
        UI::Popups::ConversationPopup::ShowConversationPopup(dialogue);
        return PictureAfter{4};
      }
      const Row<DConvoData> row = DConvoData::FindConversation(choice.empty() ? "Tutorial_UpgradeInfo_1" : choice);
      if (!row) throw std::invalid_argument("unknown conversation: " + choice);
      UI::Popups::ConversationPopup::ShowConversationPopup(row);
      return PictureAfter{2};
    });
