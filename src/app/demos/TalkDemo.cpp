// Dialogues:
//   ./play --demo talk:Tutorial_UpgradeInfo_1    a conversation, or a line of a mission
//   ./play --demo talk:try                       any text, said by any character
//   ./play --demo talk:briefing, talk:won        the panels at the start and the end of a mission
//   ./play --demo talk:people, talk:moods        all characters, and their expressions
//   ./play --demo talk:drivers                   the portraits of players and opponents
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/interface/Template.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/ui/Character.h"
#include "game/meta/missions/MissionData.h"
#include "tools/Fields.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;
using UI::Popups::ConversationPopup, UI::Popups::ConversationPopupBaseModule;

namespace {

// ---- pictures of people, in a grid on the page. Positions are measured from the page's upper left corner; y points up.

Ref<SceneObject> AddPicture(Ref<SceneObject> page, const std::string& name, Vector2 position, Vector2 size) {
  constexpr Vector2 topLeft(0, 1);
  const Ref<SceneObject> picture = SceneObject::Create(name, page);
  RectOf(*picture).SetPlace({.anchorMin = topLeft, .anchorMax = topLeft, .pivot = topLeft, .position = position, .size = size});
  return picture;
}

void ShowPeople(Ref<SceneObject> page) {
  const bool isPortrait = Canvas::shape == eShape::Portrait;
  const int columns = isPortrait ? 4 : 7;
  const float width = isPortrait ? 260 : 270;
  const float rowHeight = width * 1.5f;

  const Ref<SceneObject> grid = SceneObject::Create("Grid", page);
  RectOf(*grid).SetPlace({.anchorMin = {.5f, 1}, .anchorMax = {.5f, 1}, .size = {float(columns) * width, 0}});  // centred
  int i = 0;
  for (const Row<DStoryCharacter> person : Data_UI::Character()) {
    const Vector2 position(float(i % columns) * width, -60 - float(i / columns) * rowHeight);
    const Ref<SceneObject> picture = AddPicture(grid, person->id, position, {width, width * 1.25f});
    picture->Add<RawImage>()->SetTexture(person->GetCharacterImage());
    ++i;
  }
}

// Shows a column for each character, with all expressions, and the talking face at the bottom.
void ShowMoods(Ref<SceneObject> page) {
  using enum DStoryCharacter::eMood;
  using enum DStoryCharacter::eMoment;
  struct Expression {
    DStoryCharacter::eMood mood;
    DStoryCharacter::eMoment moment = Rests;
  };
  constexpr Expression expressions[] = {{Calm}, {Glad}, {Sly}, {Grave}, {Startled}, {Asking}, {Sorry}, {Glad, Talks}};
  constexpr float width = 134;
  constexpr float rowHeight = width;  // less than the height of a picture: rows overlap a little

  float x = 12;
  for (const Row<DStoryCharacter> person : Data_UI::Character()) {
    float y = -8;
    for (const auto& [mood, moment] : expressions) {
      const Ref<SceneObject> picture = AddPicture(page, person->id, {x, y}, {width, width * 1.25f});
      picture->Add<RawImage>()->SetTexture(person->GetCharacterImage(mood, moment));
      y -= rowHeight;
    }
    x += width;
  }
}

// Shows the 24 portraits that players can choose, and those of opponents below.
void ShowDrivers(Ref<SceneObject> page) {
  constexpr int columns = 12, rows = 6;
  constexpr int playerFaces = 2 * columns;
  constexpr int firstPlayerFace = 1, firstOpponentFace = 124;  // numbers in the names of the pictures
  constexpr float cell = 155, gap = 8, margin = 30;
  for (int i = 0; i < rows * columns; ++i) {
    const Vector2 position(margin + float(i % columns) * cell, -margin - float(i / columns) * cell);
    const int face = i < playerFaces ? firstPlayerFace + i : firstOpponentFace + i - playerFaces;
    AddPicture(page, "Driver", position, Vector2(cell - gap))->Add<Image>()->SetSprite("face/" + std::to_string(face));
  }
}

// ---- the panel of a mission, which conversations don't use

// Shows the panel with a text of the first mission that has this text.
void ShowMission(Ref<SceneObject> page, Row<DMissionDialogue> (MissionData::*getText)() const) {
  for (const Row<DMission> row : Data_Missions::StoryMissions()) {
    const auto mission = MakeShared<MissionData>(/*slot=*/0, row, /*seed=*/1, /*difficulty=*/.5f);
    const Row<DMissionDialogue> text = (*mission.*getText)();
    if (!text) continue;
    const auto panel = Templates::Make("dialogue/Mission", page)->Get<ConversationPopupBaseModule>();
    panel->SetVisible(true, Transition::Instant);
    panel->ParseData({mission, text}, /*params=*/{});
    panel->AnimateIn();
    return;
  }
}
void ShowBriefing(Ref<SceneObject> page) { ShowMission(page, &MissionData::GetMissionStartDialogue); }
void ShowWonMission(Ref<SceneObject> page) { ShowMission(page, &MissionData::GetMissionWinDialogue); }

// ---- any text

// A window to choose a character and what they say. Optionally, every second text appears with the short animation, like the next
// text of a conversation.
class ConversationPopup_Tester : public DeveloperPanel {
 public:
  void Bind(Row<DStoryCharacter> character) {  // lets the character say the text
    convo.storyCharacter = character;
    convo.conversationType = DConvoData::eConversationType::DarkMiddle;
    convo.en = title + "|" + copy + "|" + buttonLabel;  // a conversation's text has these three parts
    if (!popup) popup = ConversationPopup::ShowConversationPopup(Row<DConvoData>(&convo));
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
    DrawCharacterButtons();
    ImGui::End();
  }

 private:
  void DrawCharacterButtons() {
    constexpr int columns = 3;
    int i = 0;
    for (const Row<DStoryCharacter> person : Data_UI::Character()) {
      if (i % columns != 0) ImGui::SameLine();
      if (ImGui::Button(person->id.c_str(), ImVec2(ImGui::GetFontSize() * 12, 0))) Bind(person);
      ++i;
    }
  }

  std::string title = "Dolore magna aliqua.";
  std::string buttonLabel = "OK, Got it!";
  std::string copy =
      "Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor incididunt ut labore et dolore "
      "magna aliqua.";
  bool alternatesAnimations = true;
  bool isNextShort = false;
  DConvoData convo;              // what the popup shows
  Ref<ConversationPopup> popup;  // null after the player has closed it
};
void ShowTester(Ref<SceneObject>) { SceneObject::Create("tester")->Add<ConversationPopup_Tester>(); }

// ---- the demo

struct TalkPage {
  std::string_view name;
  void (*show)(Ref<SceneObject> page);
  PictureAfter pictureTime;
};
constexpr TalkPage pages[] = {
    {"people", &ShowPeople, {1}},
    {"moods", &ShowMoods, {1}},
    {"drivers", &ShowDrivers, {1}},
    {"try", &ShowTester, {2}},
    {"briefing", &ShowBriefing, {5}},
    {"won", &ShowWonMission, {5}},
};

PictureAfter Begin(const std::string& choice) {
  const Ref<SceneObject> backdrop = MakeInterfaceWithBackdrop();
  for (const TalkPage& page : pages)
    if (page.name == choice) {
      page.show(backdrop);
      return page.pictureTime;
    }
  if (const Row<DMissionDialogue> line = Data_Missions::MissionDialogue().Item(choice)) {
    ConversationPopup::ShowConversationPopup(line);
    return PictureAfter{4};
  }
  const Row<DConvoData> conversation = DConvoData::FindConversation(choice.empty() ? "Tutorial_UpgradeInfo_1" : choice);
  if (!conversation) throw std::invalid_argument("unknown conversation: " + choice);
  ConversationPopup::ShowConversationPopup(conversation);
  return PictureAfter{2};
}

const Demo demo("talk",
    "a conversation; talk:Tutorial_UpgradeInfo_1, talk:briefing, talk:won;\n"
    "talk:people shows the characters, talk:moods their expressions, talk:drivers the drivers' portraits;\n"
    "talk:try lets any character say any text",
    &Begin);

}  // namespace
