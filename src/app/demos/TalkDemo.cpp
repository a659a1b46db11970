// Dialogues: ./play --demo talk:Tutorial_UpgradeInfo_1 shows a conversation, talk:people all characters, talk:moods their
// expressions, talk:drivers the drivers' portraits; talk:try shows any text, talk:briefing and talk:won a mission's panels.
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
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

// Shows each character in each mood, blinking and talking.
static void ShowMoods(Ref<SceneObject> parent) {
  using Mood = DStoryCharacter::eMood;
  constexpr float width = 134;
  int x = 0;
  for (Row<DStoryCharacter> person : Data_UI::Character()) {
    int y = 0;
    const auto add = [&](Mood mood, std::string_view moment) {
      const Ref<SceneObject> portrait = SceneObject::Create(person->id, parent);
      // Placement: both anchors, the pivot, position and size.
      RectOf(*portrait).SetPlace({{0, 1}, {0, 1}, {0, 1}, {12 + float(x) * width, -8 - float(y) * width}, {width, width * 1.25f}});
      portrait->Add<RawImage>()->SetTexture(person->GetCharacterImage(mood, moment));
      ++y;
    };
    for (const Mood mood : {Mood::Calm, Mood::Glad, Mood::Sly, Mood::Grave, Mood::Startled, Mood::Asking, Mood::Sorry})
      add(mood, "");
    add(Mood::Glad, "_Talks");
    ++x;
  }
}

// Shows the portraits that players can choose, and those of opponents below.
static void ShowDrivers(Ref<SceneObject> parent) {
  constexpr int columns = 12;
  constexpr float width = 155;
  for (int i = 0; i < 6 * columns; ++i) {
    const Ref<SceneObject> portrait = SceneObject::Create("Driver", parent);
    RectOf(*portrait).SetPlace(
        {{0, 1}, {0, 1}, {0, 1}, {30 + float(i % columns) * width, -30 - float(i / columns) * width}, {width - 8, width - 8}});
    portrait->Add<Image>()->SetSprite("face/" + std::to_string(i < 2 * columns ? i + 1 : 100 + i));
  }
}

static void ShowPeople(Ref<SceneObject> parent) {
  const bool isPortrait = Canvas::shape == eShape::Portrait;
  const int columns = isPortrait ? 4 : 7;
  int i = 0;
  for (Row<DStoryCharacter> person : Data_UI::Character()) {
    Ref<SceneObject> portrait = SceneObject::Create(person->id, parent);
    const float width = isPortrait ? 260 : 270;
    RectOf(*portrait).SetPlace({{.5f, 1}, {.5f, 1}, {.5f, 1},
        {(float(i % columns) - float(columns - 1) / 2) * width, -60 - float(i / columns) * width * 1.5f}, {width, width * 1.25f}});
    portrait->Add<RawImage>()->SetTexture(person->GetCharacterImage());
    ++i;
  }
}

// Shows the panel that introduces a mission, or reports that it is won; conversations don't use it.
static void ShowMission(Ref<SceneObject> parent, bool isWon) {
  Shared<MissionData> mission;
  Row<DMissionDialogue> line;
  for (int i = 0; !line; ++i) {  // not all missions have a text for their end
    mission = MakeShared<MissionData>(0, Data_Missions::StoryMissions().Item(i), 1, .5f);
    line = isWon ? mission->GetMissionWinDialogue() : mission->GetMissionStartDialogue();
  }
  const auto panel = Templates::Make("dialogue/Mission", parent)->Get<UI::Popups::ConversationPopupBaseModule>();
  panel->SetVisible(true, Transition::Instant);
  panel->ParseData({mission, line}, /*params=*/{});
  panel->AnimateIn();
}

namespace {
// Lets the selected character speak. The panel appears with its full animation and with its short one in turn.
class ConversationPopup_Tester : public DeveloperPanel {
 public:
  void Bind(Row<DStoryCharacter> character) {
    convo.storyCharacter = character;
    convo.conversationType = DConvoData::eConversationType::DarkMiddle;
    convo.en = title + "|" + copy + "|" + buttonLabel;
    if (!popup) popup = UI::Popups::ConversationPopup::ShowConversationPopup(Row<DConvoData>(&convo));
    if (popup && popup->currentPanel) {
      popup->currentPanel->ParseData(Row<DConvoData>(&convo), /*params=*/{});
      if (followOn) PlayRevealShort();
      else PlayReveal();
    }
  }
  void PlayReveal() {
    popup->currentPanel->AnimateIn();
    followOn = useFollowOnReveals;
  }
  void PlayRevealShort() {
    popup->currentPanel->AnimateIn_Short();
    followOn = false;
  }
  void AtFirstFrame() override { Bind(Data_UI::Character().Item(0)); }
  void Draw() override {
    BeginToolWindow("Talk", ImVec2(0, 1));
    TextField("Title", title);
    TextField("Copy", copy);
    TextField("Button", buttonLabel);
    ImGui::Checkbox("Show the next text in the same panel", &useFollowOnReveals);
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
  bool useFollowOnReveals = true;
  bool followOn = false;
  DConvoData convo;
  Ref<UI::Popups::ConversationPopup> popup;
};
}  // namespace

static const Demo talk("talk",
    "a conversation; talk:Tutorial_UpgradeInfo_1, talk:briefing, talk:won;\n"
    "talk:people shows the characters, talk:moods their expressions, talk:drivers the opponents;\n"
    "talk:try lets any character say any text",
    [](const std::string& choice) {
      DCopy::Language();  // the first call sets the system's language
      Ref<SceneObject> backdrop = SceneObject::Create("Backdrop", MakeInterface());
      RectOf(*backdrop).Stretch();
      backdrop->Add<Image>()->SetSprite("backdrop/dusk");
      if (choice == "people") {
        ShowPeople(backdrop);
        return 1.f;
      }
      if (choice == "drivers") {
        ShowDrivers(backdrop);
        return 1.f;
      }
      if (choice == "moods") {
        ShowMoods(backdrop);
        return 1.f;
      }
      if (choice == "try") {
        SceneObject::Create("tester")->Add<ConversationPopup_Tester>();
        return 2.f;
      }
      if (choice == "briefing" || choice == "won") {
        ShowMission(backdrop, choice == "won");
        return 5.f;
      }
      if (const Row<DMissionDialogue> dialogue = Data_Missions::MissionDialogue().Item(choice)) {
        UI::Popups::ConversationPopup::ShowConversationPopup(dialogue);
        return 4.f;
      }
      const Row<DConvoData> row = DConvoData::FindConversation(choice.empty() ? "Tutorial_UpgradeInfo_1" : choice);
      if (!row) throw std::invalid_argument("unknown conversation: " + choice);
      UI::Popups::ConversationPopup::ShowConversationPopup(row);
      return 2.f;
    });
