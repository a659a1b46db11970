#include "ui/dialogue/ConversationPopupDossierModule.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Register.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/missions/DossierCopy.h"
#include "game/data/sheets/ui/Character.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupDossierModule);

void ConversationPopupDossierModule::Declare(Declaration& d) {
  ConversationPopupBaseModule::Declare(d);
  FIELD(fact);
  FIELD(date);
  FIELD(glow);
  FIELD(threat);
  FIELD(threatValue);
  FIELD(endTransmission);
  FIELD(threatBackground);
  FIELD(nextButton);
}

static auto& DossierTexts() { return Data_Missions::DossierCopy(); }

static std::string WithColon(const std::string& name) {
  const std::string title = Norv::Extensions::Trim(name);  // Russian texts end with a space
  return title.ends_with(':') ? title : title + ":";
}

void ConversationPopupDossierModule::Initialize() {
  for (auto& entry : facts) entry->Destroy();
  facts.clear();
  const auto& dialogue = dynamic_cast<const DMissionDialogue&>(*line.dialogue);
  if (dialogue.isBasic) character = Data_UI::Character().Char_Brakmor();  // basic dialogue names no character
  ConversationPopupBaseModule::Initialize();
  if (dialogue.isBasic) ShowDossierOfBrakmor();
  else ShowDossier(dialogue.dossierId);
  fact->SetActive(false);  // the template, which AddFact has copied
  date->SetText(WithColon(DossierTexts().Date()->copy()));
  threat->SetText(WithColon(DossierTexts().ThreatAnalysis()->copy()));
  endTransmission->SetText(DossierTexts().EndTransmission()->copy());
}

void ConversationPopupDossierModule::SetThreat(const std::string& text, Color color) {
  threatValue->SetText(text);
  threatValue->SetColor(color);
  threatBackground->SetColor({color.r / 2, color.g / 2, color.b / 2, 1});
  glow->SetColor(color);
}

void ConversationPopupDossierModule::AddFact(const std::string& title, const std::string& value) {
  Ref<SceneObject> entry = facts.emplace_back(fact->Copy(fact->Parent()));
  entry->SetActive(true);
  entry->FindDescendant("Title")->Get<TextLabel>()->SetText(WithColon(title));
  entry->FindDescendant("Value")->Get<TextLabel>()->SetText(value);
}

void ConversationPopupDossierModule::ShowDossierOfBrakmor() {
  SetThreat(DossierTexts().CodeRed()->copy(), {1, 0, 0, 1});
  AddFact(DossierTexts().Alias()->copy(), DossierTexts().Brakmor_Alias()->copy());
  AddFact(DossierTexts().Suspect()->copy(), DossierTexts().Brakmor_Suspect()->copy());
  AddFact(DossierTexts().Intent()->copy(), DossierTexts().Brakmor_Intent()->copy());
  AddFact(DossierTexts().Your_Mission()->copy(), DossierTexts().Brakmor_Mission()->copy());
}

// Returns the colour that suits the text of the threat: "Minimal" for Sarnoval, "CODE BLUE" for Varsk, "CODE RED" for all others.
static Color ThreatColor(const std::string& dossierId) {
  if (dossierId == "Sarnoval") return {.65f, .65f, .65f, 1};
  if (dossierId == "Varsk") return {0, .534f, 1, 1};
  return {1, 0, 0, 1};
}

void ConversationPopupDossierModule::ShowDossier(const std::string& dossierId) {
  auto field = [&](const std::string& name) -> Row<DCopy> { return DossierTexts().Item(dossierId + "_" + name); };
  Row<DCopy> threatText = field("ThreatAnalysis");
  if (!threatText) threatText = DossierTexts().CodeRed();
  SetThreat(threatText->copy(), ThreatColor(dossierId));
  for (const char* name : {"Alias", "Status", "LastSeen", "Record", "Activity", "KnownAssociates"}) {
    const Row<DCopy> value = field(name);
    AddFact(DossierTexts().Item(name)->copy(), value ? value->copy() : "");
  }
}

// Reveals the facts one by one, then the button.
void ConversationPopupDossierModule::AnimateIn() {
  Data_Audio::sounds().UIDossier()->Play();
  constexpr float startDelay = .2f, interval = .18f, fadeDuration = .2f, buttonDelay = .3f;  // s
  CompleteAndKill(revealSequence);
  nextButton->object->SetActive(false);
  revealSequence = Sequence::Create();
  float time = startDelay;
  auto lines = facts;
  lines.push_back(endTransmission->object);  // appears last
  for (auto& entry : lines) {
    const Ref<engine::CanvasGroup> group = entry->Get<engine::CanvasGroup>();
    group->SetAlpha(0);
    revealSequence->Insert(time, Tween::Fade(group, 1, fadeDuration));
    time += interval;
  }
  revealSequence->InsertCallback(time + buttonDelay, To<&ConversationPopupDossierModule::RevealButton>(this));
  revealSequence->SetUnscaled()->SetTarget(object);
}
void ConversationPopupDossierModule::RevealButton() {
  nextButton->object->SetActive(true);
  nextButton->PlayRevealAnimation();
}

void ConversationPopupDossierModule::AtDestruction() {
  Kill(revealSequence);
  Data_Audio::sounds().UIDossier()->Stop();
  ConversationPopupBaseModule::AtDestruction();
}

}  // namespace UI::Popups
