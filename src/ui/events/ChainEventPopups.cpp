/*
 * Contains two popups for a chain event: one lets the player join, the other shows the result and
 * lets the player claim the prize. Each is opened by its static Show method, which stores the
 * chain before calling Initialise, since Initialise reads the event's data from it. Joining and
 * claiming work alike: the button is disabled, the chain sends the request, and the callback
 * either closes the popup or enables the button again. The textures that a popup has loaded are
 * unloaded in its AtDestruction.
 */
#include "ui/events/ChainEventPopups.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/Main.h"
#include "game/data/dialogue/DStoryCharacter.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/ChainEvent.h"
#include "game/data/sheets/ui/Copy/EventComplete.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/settings/HelpShiftInfoButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ChainEventEntryPopup);
REGISTER(ChainEventCompletePopup);

// The label differs by action: joining passes the chain's ID, completion the event's English name.
// Only joining passes a value, the entry cost.
static void Track(const char* action, const std::string& label, int value = 0) {
  Data_Common::Tracking().Chain_Event()->LogEvent({.action = {action}, .label = {label}, .value = value});
}

// Shows the sponsor's logo and the link to its social media, and hides what the event lacks.
static void ShowSponsor(const DChainEvent& event, Ref<RawImage> logo, Ref<KovraButton> linkButton, Ref<TextLabel> linkLabel) {
  // The link needs a sponsor, an address and a text. A sponsor without a text still gets its logo,
  // but no button.
  const bool hasLink = event.hasSponsor && !event.sponsorURL.empty() && !event.socialCopy.empty();
  if (event.hasSponsor) logo->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, event.logoTextureName));
  logo->object->SetActive(event.hasSponsor);
  linkButton->object->SetActive(hasLink);
  // Looked up only with a link, when socialCopy is known not to be empty.
  if (hasLink) linkLabel->SetText(Data_UI::Copy().Item(event.socialCopy)->copy());
}

// ---- the invitation

void ChainEventEntryPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(characterImage);
  FIELD(sponsorLogo);
  FIELD(sponsor);
  FIELD(titleLabel);
  FIELD(textLabel);
  FIELD(joinCostLabel);
  FIELD(socialMediaLabel);
  FIELD(joinButton);
  FIELD(closeButton);
  FIELD(socialMediaButton);
  FIELD(infoButton);
}

Ref<ChainEventEntryPopup> ChainEventEntryPopup::ShowChainEventEntryPopup(Shared<ChainEventInfo> chain, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<ChainEventEntryPopup>(UIPopupType::ChainEventEntry);
  // The callback is passed on here, so it isn't simply dropped when there is no popup to close.
  if (!popup) return CouldNotCreatePopup(closed);
  popup->chain = chain;
  popup->Initialise(std::move(closed));
  return popup;
}

void ChainEventEntryPopup::AtCreation() {
  UIPopupBase::AtCreation();
  joinButton->onClick.Add<&ChainEventEntryPopup::OnJoinButtonPressed>(this);
  closeButton->onClick.Add<&ChainEventEntryPopup::ClosePopup>(this);
  socialMediaButton->onClick.Add<&ChainEventEntryPopup::OnSocialMediaButtonPressed>(this);
}
void ChainEventEntryPopup::AtDestruction() {
  for (auto& image : {sponsorLogo, characterImage}) Assets::UnloadResourcesTexture(image);
  UIPopupBase::AtDestruction();
}

void ChainEventEntryPopup::Initialise(ClosedCallback closed) {
  const DChainEvent& event = *chain->Data();
  OnInitialise(std::move(closed));
  DStoryCharacter::LoadCharacterToRawImage(characterImage, event.characterId, DStoryCharacter::eMood::Sly);
  titleLabel->SetText(event.NameSplit());
  textLabel->SetText(event.InGameDisplaySplit());
  infoButton->SetArticle(event.supportArticle);
  sponsor->SetActive(event.hasSponsor);
  ShowSponsor(event, sponsorLogo, socialMediaButton, socialMediaLabel);
  ShowEntryCost();
}

void ChainEventEntryPopup::ShowEntryCost() {
  // A cost of 0 or less counts as free. The method then returns before it restricts the return
  // key, since there is no payment to prevent.
  const bool isFree = chain->EntryCost() < 1;
  if (isFree) return joinCostLabel->SetText(UICopy::ChainEvent_FreeEntry()->copy());
  const std::string price = StringHelpers::FormatValueCommas(chain->EntryCost());
  joinCostLabel->SetText("<size=130%><sprite name=Gold_Black></size> " + price);
  joinButton->SetReturnKey(KovraButton::ReturnKeyUse::OnlyChosen);  // prevents accidental payments
}

void ChainEventEntryPopup::OnJoinButtonPressed() {
  // Disabled before the request is sent, so that a second click can't send another while the first
  // is pending.
  joinButton->SetInteractable(false);
  Spinner::ShowInstantly();  // Join hides the spinner
  // Logged when the button is pressed, not when joining succeeds, so failed attempts and repeated
  // ones count too.
  Track("Entry", chain->ID(), chain->EntryCost());
  chain->Join(To<&ChainEventEntryPopup::OnJoined>(this));
}

void ChainEventEntryPopup::OnJoined(Row<DServerCall>, int error) {
  // The answer can arrive after the popup has gone, so this check has to come before any use of
  // its widgets.
  if (IsDestroyed()) return;
  joinButton->SetInteractable(true);  // the player can try again after an error
  // Having joined already is as good as success: the player is in the event, and trying again
  // would change nothing.
  if (error != ErrorCode::SUCCESS && error != ErrorCode::CHAIN_EVENT_ALREADY_JOINED) return;  // Join has shown the error
  // Set before closing, so that code that runs on closing already finds the result.
  hasJoined = true;
  ClosePopup();
}

// The button is visible only if ShowSponsor has found a link, so sponsorURL isn't empty here.
void ChainEventEntryPopup::OnSocialMediaButtonPressed() { Main::OpenExternalURL(chain->Data()->sponsorURL); }

// ---- completion

void ChainEventCompletePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(background);
  FIELD(character);
  FIELD(car);
  FIELD(caseImage);
  FIELD(sponsorLogo);
  FIELD(headline);
  FIELD(headlineLabelTop);
  FIELD(headlineLabelBot);
  FIELD(messageLabel);
  FIELD(socialMediaLabel);
  FIELD(liveEventProgressBar);
  FIELD(claimButton);
  FIELD(continueButton);
  FIELD(socialMediaButton);
}

Ref<ChainEventCompletePopup> ChainEventCompletePopup::ShowChainEventCompletePopup(
    Shared<ChainEventInfo> chain, ClosedCallback closed) {
  const auto popup = UIPopupManager::CreatePopup<ChainEventCompletePopup>(UIPopupType::ChainEvent_Complete);
  if (!popup) return CouldNotCreatePopup(closed);
  popup->chain = chain;
  popup->Initialise(std::move(closed));
  return popup;
}

void ChainEventCompletePopup::AtCreation() {
  UIPopupBase::AtCreation();
  claimButton->onClick.Add<&ChainEventCompletePopup::OnClaimClicked>(this);
  continueButton->onClick.Add<&ChainEventCompletePopup::ClosePopup>(this);
  socialMediaButton->onClick.Add<&ChainEventCompletePopup::OnSocialMediaButtonPressed>(this);
  ResponsiveOrientationTrigger::OnChanged.Add<&ChainEventCompletePopup::OnOrientationChanged>(this);
}
void ChainEventCompletePopup::AtDestruction() {
  for (auto& image : {background, character, car, caseImage, sponsorLogo}) Assets::UnloadResourcesTexture(image);
  UIPopupBase::AtDestruction();
}

void ChainEventCompletePopup::Initialise(ClosedCallback closed) {
  const DChainEvent& event = *chain->Data();
  OnInitialise(std::move(closed));
  // The texture names are built from the character: a characterId of "Vorlan" would need
  // "Vorlan_Background" here and "Vorlan_CarOverlay" below. A new character needs textures with
  // matching names.
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, event.characterId + "_Background"));
  DStoryCharacter::LoadCharacterToRawImage(character, event.characterId, DStoryCharacter::eMood::Glad);
  car->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, event.characterId + "_CarOverlay"));
  if (const Row<DCase> prize = DCase::GetCase(event.prizeCaseType)) caseImage->SetTexture(prize->GetTexture());
  liveEventProgressBar->SetupEventBar(chain, LiveEventProgressBar::Style::Complex);
  ShowSponsor(event, sponsorLogo, socialMediaButton, socialMediaLabel);
  continueButton->object->SetActive(false);  // the player leaves by claiming the prize

  // The texts have to be set before the animation starts, because a line without a text stays
  // hidden.
  SetHeadline(IsPortrait());
  headline->Animate({.delay = .5f});

  // Calling back() on an empty list of prizes would be undefined behavior. Without prizes or
  // progress, the message and the tracking are skipped, but the rest of the popup is already set
  // up.
  const bool hasResult = !chain->Prizes().empty() && !chain->Progress().empty();
  if (!hasResult) return;
  // Reaching the last requirement exactly is enough. With prizes at 100, 500 and 1000, a score of
  // 1000 has won all, while 999 gets the incomplete text.
  const bool hasWonAll = chain->Prizes().back().required <= float(chain->TotalBestScore());  // prizes are sorted by required score
  messageLabel->SetText(hasWonAll ? Data_UI::Copy().Item(event.eventCompletedCopy)->copy() : IncompleteText());
  // Logged when the popup is filled, whether or not the player goes on to claim the prize.
  Track(hasWonAll ? "Complete" : "Incomplete", event.GetEnglishSplit(0));  // the name in English, whatever the player's language
}

// Writes "Chapter" and "Reward" on two lines in portrait, and "Chapter Over" on one line in landscape. The texts are
// "Chapter | Reward" and "Event | Over".
void ChainEventCompletePopup::SetHeadline(bool isPortrait) {
  // Both split texts are read at index 1, so their translations have to keep two parts in every
  // language.
  const std::vector<std::string> reward = UICopy::Setup_Races_Chapter_Reward()->Split();
  const std::string chapterOver =
      Norv::Extensions::Trim(UICopy::Setup_Races_Chapter()->copy()) + " " + UICopy::EventComplete_Over()->Split()[1];
  headlineLabelTop->SetText(isPortrait ? reward[0] : chapterOver);
  // Landscape has to empty the lower line, or "Reward" would remain there after a turn from
  // portrait.
  headlineLabelBot->SetText(isPortrait ? reward[1] : "");
}

void ChainEventCompletePopup::OnOrientationChanged(bool isPortrait) {
  SetHeadline(isPortrait);
  headline->Animate();  // a line without a text in the previous orientation is still hidden
}

// Returns the text for a player who hasn't won all prizes. It contains the total score.
std::string ChainEventCompletePopup::IncompleteText() const {
  const int score = chain->TotalBestScore();
  // A takedown score of 37 is inserted as "37", while a distance is formatted first.
  const std::string scoreText =
      chain->IsAboutDistance() ? StringHelpers::FormatDistanceOnDecimal(float(score)) : std::to_string(score);
  return Data_UI::Copy().Item(chain->Data()->eventIncompleteCopy)->Vars(scoreText);
}

// Only success closes the popup. After an error the button has to work again, because
// continueButton is hidden and can't be used to leave. Unlike OnJoined, the callback shows the
// error itself. It captures this, so it checks IsDestroyed before it touches any member.
void ChainEventCompletePopup::OnClaimClicked() {
  claimButton->SetInteractable(false);
  chain->Claim(To(this, [this](Row<DServerCall> item, int error) {
    if (IsDestroyed()) return;
    if (error == ErrorCode::SUCCESS) return ClosePopup();
    claimButton->SetInteractable(true);  // the prize can still be claimed
    ShowUnhandledError(item, error);
  }));
}

void ChainEventCompletePopup::OnSocialMediaButtonPressed() { Main::OpenExternalURL(chain->Data()->sponsorURL); }

}  // namespace UI::Popups
