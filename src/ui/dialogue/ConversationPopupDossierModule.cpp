/*
 * Fills the dossier panel from a mission dialogue and reveals its facts one after the other.
 * Initialize shows either the fixed dossier of Brakmor or the one found by the dialogue's id; both
 * use SetThreat and AddFact, which collects the new entries in `facts`. AnimateIn goes through
 * that list, so it has to run after the line has been parsed. Each new line destroys the old
 * entries and builds new ones.
 */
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

static constexpr Color codeRed{1, 0, 0, 1};  // the highest threat

static auto& DossierTexts() { return Data_Missions::DossierCopy(); }

// "Alias", "Alias:" and "Alias: " all become "Alias:". Without the trimming, the last would get a
// second colon.
static std::string WithColon(const std::string& name) {
  const std::string title = Norv::Extensions::Trim(name);  // Russian texts end with a space
  return title.ends_with(':') ? title : title + ":";
}

void ConversationPopupDossierModule::Initialize() {
  // The line must have a dialogue, and it must be a DMissionDialogue: the cast to a reference
  // throws std::bad_cast for another type.
  const auto& dialogue = dynamic_cast<const DMissionDialogue&>(*line.dialogue);
  // Has to precede the base's Initialize, which takes the name, badge and portrait from
  // `character`.
  if (dialogue.isBasic) character = Data_UI::Character().Char_Brakmor();  // basic dialogue names no character
  ConversationPopupBaseModule::Initialize();

  for (auto& entry : facts) entry->Destroy();
  facts.clear();
  // This entry is only the pattern that AddFact copies, so it stays hidden while the copies are
  // switched on.
  fact->SetActive(false);
  if (dialogue.isBasic) ShowDossierOfBrakmor();
  else ShowDossier(dialogue.dossierId);

  date->SetText(WithColon(DossierTexts().Date()->copy()));
  threat->SetText(WithColon(DossierTexts().ThreatAnalysis()->copy()));
  endTransmission->SetText(DossierTexts().EndTransmission()->copy());
}

void ConversationPopupDossierModule::SetThreat(const std::string& text, Color color) {
  threatValue->SetText(text);
  threatValue->SetColor(color);
  threatBackground->SetColor(color.Darker(.5f));
  glow->SetColor(color);
}

// The template's entry needs descendants named "Title" and "Value" with a TextLabel each, as
// neither is checked. AnimateIn also needs a CanvasGroup on the entry.
void ConversationPopupDossierModule::AddFact(const std::string& title, const std::string& value) {
  Ref<SceneObject> entry = facts.emplace_back(fact->Copy(fact->Parent()));
  entry->SetActive(true);
  entry->FindDescendant("Title")->Get<TextLabel>()->SetText(WithColon(title));
  entry->FindDescendant("Value")->Get<TextLabel>()->SetText(value);
}

void ConversationPopupDossierModule::ShowDossierOfBrakmor() {
  SetThreat(DossierTexts().CodeRed()->copy(), codeRed);
  AddFact(DossierTexts().Alias()->copy(), DossierTexts().Brakmor_Alias()->copy());
  AddFact(DossierTexts().Suspect()->copy(), DossierTexts().Brakmor_Suspect()->copy());
  AddFact(DossierTexts().Intent()->copy(), DossierTexts().Brakmor_Intent()->copy());
  AddFact(DossierTexts().Your_Mission()->copy(), DossierTexts().Brakmor_Mission()->copy());
}

// Returns the colour that suits the text of the threat: "Minimal" for Sarnoval, "CODE BLUE" for Varsk, "Code Red" for all others.
static Color ThreatColor(const std::string& dossierId) {
  if (dossierId == "Sarnoval") return {.65f, .65f, .65f, 1};
  if (dossierId == "Varsk") return {0, .534f, 1, 1};
  return codeRed;
}

void ConversationPopupDossierModule::ShowDossier(const std::string& dossierId) {
  // Each fact has a title, such as the row "Alias", and a value for each dossier, such as "Varsk_Alias".
  const auto findValue = [&](const std::string& title) -> Row<DCopy> { return DossierTexts().Item(dossierId + "_" + title); };

  Row<DCopy> threatText = findValue("ThreatAnalysis");
  // An unknown id also gets codeRed from ThreatColor, so this text and the colour agree.
  if (!threatText) threatText = DossierTexts().CodeRed();
  SetThreat(threatText->copy(), ThreatColor(dossierId));

  // The order here is the order on the screen and of the reveal. A fact without a value keeps its
  // title and an empty value, but the title's own row must exist.
  for (const char* title : {"Alias", "Status", "LastSeen", "Record", "Activity", "KnownAssociates"}) {
    const Row<DCopy> value = findValue(title);
    AddFact(DossierTexts().Item(title)->copy(), value ? value->copy() : "");
  }
}

// Reveals the facts one by one, then the last line and the button.
void ConversationPopupDossierModule::AnimateIn() {
  constexpr float startDelay = .2f, interval = .18f, fadeDuration = .2f, buttonDelay = .3f;  // s
  Data_Audio::sounds().UIDossier()->Play();
  // An earlier reveal is ended before the button is hidden, so that it can't show the button too
  // soon.
  CompleteAndKill(revealSequence);
  nextButton->object->SetActive(false);
  revealSequence = Sequence::Create();

  // A copy, since the last line is revealed like a fact but must not enter `facts`, whose entries
  // Initialize destroys.
  std::vector<Ref<SceneObject>> revealedObjects = facts;
  revealedObjects.push_back(endTransmission->object);
  float time = startDelay;
  for (auto& revealed : revealedObjects) {
    const Ref<engine::CanvasGroup> group = revealed->Get<engine::CanvasGroup>();
    // Hidden at once, because its fade begins only when its turn comes.
    group->SetAlpha(0);
    revealSequence->Insert(time, Tween::Fade(group, 1, fadeDuration));
    time += interval;
  }

  // With six facts and the last line, time ends at .2 + 7 * .18 = 1.46 s, so the button appears at
  // 1.76 s. Brakmor's four facts bring it forward to 1.4 s.
  revealSequence->InsertCallback(time + buttonDelay, To<&ConversationPopupDossierModule::RevealButton>(this));
  revealSequence->SetUnscaled()->SetTarget(object);
}

void ConversationPopupDossierModule::RevealButton() {
  nextButton->object->SetActive(true);
  nextButton->PlayRevealAnimation();
}

void ConversationPopupDossierModule::AtDestruction() {
  // The sequence still refers to this panel and its entries, so it has to end before they go.
  Kill(revealSequence);
  Data_Audio::sounds().UIDossier()->Stop();
  ConversationPopupBaseModule::AtDestruction();
}

}  // namespace UI::Popups
