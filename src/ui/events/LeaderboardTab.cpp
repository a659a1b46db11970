/*
 * Shows a tab as selected or not and passes presses on to its owner. Setup stores the callback
 * that OnPressed calls, so it has to run before the first press, and Select sets the flag that
 * OnPressed checks.
 */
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

void LeaderboardTab::Setup(const std::string& label, Callback<> callback) {
  buttonLabel->SetText(label);
  onPressed = std::move(callback);
}

void LeaderboardTab::Select(bool to) {
  isSelected = to;
  // With ImageAlwaysActive set, only the colour of the label tells the two states apart.
  buttonImage->object->SetActive(isSelected || ImageAlwaysActive);
  buttonLabel->SetColor(isSelected ? UIColors::Font_Black : UIColors::Font_Grey);
}

void LeaderboardTab::OnPressed() {
  if (!isSelected) onPressed();
}

// ---- not called by the game yet

void LeaderboardTab::ShowButtonImage(bool show, const std::string& sprite) {
  buttonImage->object->SetActive(show);
  buttonLabel->SetColor(UIColors::Font_Black);
  if (!sprite.empty()) buttonImage->SetSprite(sprite);
}
