#pragma once
#include <string>
#include "engine/interface/Graphics.h"

class DCopy;
class TranslationElement;

// A banner with an error text. It slides in, and out again after 10 seconds, in real time. Only a demo shows it yet: the game tells
// players about errors in a MessagePopup.
class UnhandledErrorMessage : public engine::Component {
 public:
  void SetError(int error, const std::string& message, const DCopy* copy);
  void OnPressed() { SlideOut(); }
  void AtCreation() override { SlideIn(); }
  void Declare(engine::Declaration& d) override;

 private:
  void SlideIn();
  void SlideOut();
  void Wait();
  void Hide() { object->SetActive(false); }
  engine::Ref<TranslationElement> errorText;
};
