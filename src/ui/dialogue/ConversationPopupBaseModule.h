#pragma once
#include "engine/interface/Graphics.h"
#include "game/meta/missions/ConversationLine.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI::Popups {

class ConversationPopup;

// Shows one line of a conversation: who speaks, what, and the button that leads on. The popup gives it each line with ParseData,
// and lets it come and go.
class ConversationPopupBaseModule : public UIModule {
 public:
  static constexpr std::string_view ReplacementKey_PlayerName = "{playername}";
  engine::Ref<ConversationPopup> Popup;

  void ParseData(const ConversationLine& line, const std::vector<std::string>& params);
  void SetupClickthroughButton(bool blocksClickthrough);            // false: touches go through it
  void ChangePanelSize(engine::Ref<engine::RectTransform> target);  // to the place of another element
  void KeepClearOf(const engine::RectTransform& element);           // beside, above or below it, where there is room
  void OnPressNext();

  virtual void Reposition(engine::Vector2 offset);  // up or down by the kind of the line
  void PlaceAnew(engine::Vector2 offset);           // on a screen of another size
  virtual void AnimateIn() {}
  virtual void AnimateIn_Short() {}  // the next line in the same panel
  virtual void AnimateOut(engine::Callback<> onAnimatedOut) { onAnimatedOut(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  engine::Ref<engine::RectTransform> repositionPanel;

 protected:
  virtual void Initialize();  // shows the line
  virtual void SetDescription();
  virtual void SetCharacterInfo();
  virtual void SetCharacterImage();
  void SetTitle();
  virtual void SetBackground();
  std::string GetDescription() const;
  std::string Filled(const std::string& text) const { return copyParams.empty() ? text : DCopy::GetListVars(text, copyParams); }

  ConversationLine line;
  std::vector<std::string> copyParams;
  Row<DStoryCharacter> character, previousCharacter;
  engine::Ref<engine::RawImage> backgroundImage, characterImage, badge;
  engine::Ref<engine::TextLabel> characterName, characterRole, titleText, bodyText;
  engine::Ref<engine::SceneObject> clickThroughButton;

 private:
  engine::Routine TakeFirstPlace();
  void TakeOtherPlace();
  engine::Ref<engine::RectTransform> otherPlace;       // that of another element, which it follows
  engine::Ref<const engine::RectTransform> keptClear;  // what it keeps clear of
};

// A few words in a small box.
class ConversationPopupSmallModule : public ConversationPopupBaseModule {
 public:
  void AnimateIn() override;
};

}  // namespace UI::Popups
