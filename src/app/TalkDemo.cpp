// What people say: ./play --demo talk:Tutorial_UpgradeInfo_1 holds a conversation, talk:people shows everybody.
#include "app/Demo.h"
#include "data/sheets/ui/Character.h"
#include "data/sheets/ui/TutorialPopup.h"
#include "engine/core/Core.h"
#include "engine/interface/Template.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/StoryCharacterImage.h"
#include "ui/framework/UIScreenManager.h"

using namespace engine;

static void ShowPeople(Ref<SceneObject> place) {
  const bool upright = Canvas::shape == eShape::Portrait;
  const int columns = upright ? 4 : 7;
  int i = 0;
  for (Row<DStoryCharacter> person : Data_UI::Character()) {
    Ref<SceneObject> made = SceneObject::Create(person->id, place);
    const float width = upright ? 260 : 270;
    RectOf(*made).SetPlace({{.5f, 1}, {.5f, 1}, {.5f, 1}, {(float(i % columns) - float(columns - 1) / 2) * width, -60 - float(i / columns) * width * 1.5f}, {width, width * 1.25f}});
    made->Add<RawImage>()->SetTexture(person->GetCharacterImage());
    ++i;
  }
}

static const Demo talk("talk", "a conversation of the story: talk:Tutorial_UpgradeInfo_1; talk:people shows who there is", [](const std::string& choice) {
  DCopy::Language();                                   // the first question settles the system's own
  Ref<SceneObject> root = Templates::Make("ui/UI", nullptr);
  Ref<UIScreenManager> screens = root->Get<UIScreenManager>();
  screens->SetEnabled(false);                          // the game would start its own screens
  Ref<SceneObject> backdrop = SceneObject::Create("Backdrop", screens->Canvas()->object);
  RectOf(*backdrop).Stretch();
  backdrop->Add<Image>()->SetSprite("backdrop/dusk");
  if (choice == "people") return ShowPeople(backdrop), 1.f;
  const Row<DConvoData> row = DConvoData::FindConversation(choice.empty() ? "Tutorial_UpgradeInfo_1" : choice);
  if (!row) throw std::invalid_argument("there is no conversation " + choice);
  UI::Popups::ConversationPopup::ShowConversationPopup(row);
  return 2.f;
});
