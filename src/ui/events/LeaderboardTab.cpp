#include "ui/events/LeaderboardTab.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(LeaderboardTab);

void LeaderboardTab::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(buttonLabel);
  FIELD(buttonImage);
  FIELD(button);
  FIELD(ImageAlwaysActive);
}
void LeaderboardTab::AtCreation() { button->onClick.Add<&LeaderboardTab::OnPressed>(this); }
void LeaderboardTab::OnPressed() {
  if (selected) return;
  Select(true);
  onPressed();
}

void LeaderboardTab::Setup(const std::string& label, bool isSelected, Callback<> callback) {
  buttonLabel->SetText(label);
  onPressed = std::move(callback);
  Select(isSelected);
}
void LeaderboardTab::Select(bool to) {
  selected = to;
  buttonImage->object->SetActive(to || ImageAlwaysActive);
  buttonLabel->SetColor(to ? UIColors::Font_Black : UIColors::Font_Grey);
}

void LeaderboardTab::ShowButtonImage(bool show, const std::string& sprite) {
  buttonImage->object->SetActive(show);
  buttonLabel->SetColor(UIColors::Font_Black);
  if (!sprite.empty()) buttonImage->SetSprite(sprite);
}
