/*
 * Fills the store's offer packs, from a plain offer to hero cars and chains. The common InitData
 * sets the texts, rewards and countdown, and each kind of offer calls it first, before it adds its
 * own pictures. Pictures are exchanged through ShowPicture, which releases the previous one, and
 * UnloadData finally releases whatever the item still shows. When the countdown ends, the store's
 * offers are refreshed as a whole.
 */
#include "ui/store/StoreOfferPackScrollItem.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/StringHelpers.h"
#include "toolkit/widgets/TranslationElement.h"
#include "ui/home/HomeScreen.h"
#include "ui/store/AttentionGlow.h"
#include "ui/store/HomeStoreModule.h"

using namespace engine;

namespace UI::Store {

REGISTER(StoreOfferPackCommonScrollItem);
REGISTER(StoreOfferPackVersusScrollItem);
REGISTER(StoreOfferPackBundleScrollItem);
REGISTER(StoreOfferPackHeroScrollItem);
REGISTER(StoreOfferPackChainVorlanScrollItem);
REGISTER(StoreOfferPackChainDreskScrollItem);
REGISTER(StoreOfferPackChainGoldScrollItem);

// ---- common to all offers

void StoreOfferPackScrollItem::Declare(Declaration& d) {
  StoreScrollItem::Declare(d);
  OPTIONAL(valueElement);
  OPTIONAL(goldLabel);
  OPTIONAL(cashLabel);
  OPTIONAL(caseLabel);
  FIELD(background);
  FIELD(timerLabel);
  OPTIONAL(glow);
  OPTIONAL(outerGlow);
  OPTIONAL(highlight);
  OPTIONAL(highlightOver);
  OPTIONAL(particles);
}

void StoreOfferPackScrollItem::InitData() {
  const Offer offer = OfferData();
  SetText(nameLabel, Pack().NameSplit());
  SetText(priceLabel, Pack().PriceString());
  ShowReward(goldLabel, offer->Rewards.Gold);
  ShowReward(cashLabel, offer->Rewards.Cash);
  // The translated text has a placeholder for the number: an xValue of 5 puts "5" into it.
  if (valueElement) valueElement->SetParam(0, std::to_string(Pack().xValue));
  CountDown(timer, offer->EndTime, timerLabel, To<&StoreOfferPackScrollItem::OnCountdownTimerExpired>(this));
}

// The search for pictures includes hidden objects, since a picture may have been hidden with its
// texture still set, such as the case of an offer that has none. Setting the timer to null keeps a
// repeated unload from removing it twice.
void StoreOfferPackScrollItem::UnloadData() {
  StoreScrollItem::UnloadData();
  CountdownTimersManager::RemoveTimer(std::exchange(timer, nullptr));
  // Releases the pictures of the subclasses, too.
  for (auto& picture : object->All<RawImage>(Scope::Descendants, Inactive::Include)) Assets::UnloadResourcesTexture(picture);
}

void StoreOfferPackScrollItem::OnCountdownTimerExpired() {
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  // Refreshes only while the store is the current tab of the home screen.
  if (home && home->StoreModule()->IsCurrent()) home->StoreModule()->RefreshOfferPacks();
}

void StoreOfferPackScrollItem::Animate() {
  const AttentionGlow attentionGlow{
      .highlight = highlight, .highlightOver = highlightOver, .glow = glow, .outerGlow = outerGlow, .particles = particles};
  attentionGlow.Play();
}

// Does nothing if the template lacks the image. A null texture empties the image, so that no
// picture of an earlier offer remains. The old texture is released first, while the image still
// refers to it.
void StoreOfferPackScrollItem::ShowPicture(Picture image, Ref<Texture> texture) {
  if (!image) return;
  Assets::UnloadResourcesTexture(image);
  image->SetTexture(texture);
}

void StoreOfferPackScrollItem::LoadBackground(const std::string& name) {
  ShowPicture(background, Assets::LoadTexture(ResourceDirectory::uiOfferPack, name));
}

void StoreOfferPackScrollItem::ShowReward(Label label, float amount) {
  if (!label) return;
  // Hides the label together with its surroundings. A reward of 0 thus leaves no empty frame, and
  // a reused item shows the frame again for 250.
  label->object->Parent()->SetActive(amount > 0);
  label->SetText(StringHelpers::FormatValueCommas(amount));
}

// ---- the offer for beginners

void StoreOfferPackCommonScrollItem::Declare(Declaration& d) {
  StoreOfferPackScrollItem::Declare(d);
  FIELD(caseImage);
  FIELD(valueHeadline);
}

void StoreOfferPackCommonScrollItem::InitData() {
  StoreOfferPackScrollItem::InitData();
  LoadBackground("OfferPackCommonBackground");
  valueHeadline->Animate({.delay = .35f, .force = true});

  // Only the first case is shown, even if the offer contains several.
  const auto& cases = OfferData()->Rewards.Cases;
  const bool hasCase = !cases.empty();
  // Set in both cases, since a reused item may still have the state of its previous offer. This
  // has to happen before the early return.
  caseLabel->object->Parent()->SetActive(hasCase);
  caseImage->object->SetActive(hasCase);
  if (!hasCase) return QuonLog::Log("StoreOfferPackCommonScrollItem::InitData _offerData.Rewards.Cases.Count == 0");
  caseLabel->SetText(cases[0]->GetCopyText());
  ShowPicture(caseImage, cases[0]->GetTexture());
}

// ---- cases

void StoreOfferPackVersusScrollItem::Declare(Declaration& d) {
  StoreOfferPackScrollItem::Declare(d);
  FIELD(caseImage);
}

void StoreOfferPackVersusScrollItem::InitData() {
  StoreOfferPackScrollItem::InitData();
  // Here the pack's image is the picture of the cases, and the background is the same for all
  // packs of this kind.
  ShowCases(Pack().image);
  LoadBackground("OfferPackVersusBackground");
}

void StoreOfferPackVersusScrollItem::ShowCases(const std::string& imageName) {
  caseLabel->SetText(Pack().DescriptionSplit());
  ShowPicture(caseImage, Assets::LoadTexture(ResourceDirectory::uiOfferPack, imageName));
}

void StoreOfferPackBundleScrollItem::InitData() {
  // Calls the common InitData rather than that of the versus offer, because the pack's fields are
  // used differently: extraImage is the picture of the cases, and image names the background.
  StoreOfferPackScrollItem::InitData();
  ShowCases(Pack().extraImage);
  LoadBackground(Pack().image);
}

// ---- hero cars

void StoreOfferPackHeroScrollItem::Declare(Declaration& d) {
  StoreOfferPackScrollItem::Declare(d);
  hero.Declare(d);
}

void StoreOfferPackHeroScrollItem::InitData() {
  StoreOfferPackScrollItem::InitData();
  // The hero part gets the whole offer and fills its own elements, which it has also declared
  // itself.
  hero.Show(*OfferData());
  LoadBackground("OfferPackHeroBackground");
}

// ---- chains

void StoreOfferPackChainScrollItem::Declare(Declaration& d) {
  StoreOfferPackScrollItem::Declare(d);
  OPTIONAL(car);
  OPTIONAL(character);
  OPTIONAL(cases);
  OPTIONAL(subtitleLabel);
}

void StoreOfferPackChainScrollItem::InitData() {
  StoreOfferPackScrollItem::InitData();
  const DOfferPack& pack = Pack();
  SetText(subtitleLabel, pack.DescriptionSplit());

  // Gives null for an empty name, which makes ShowPicture clear the image instead of looking for a
  // texture without a name.
  const auto loadIfNamed = [](const ResourceFolder& folder, const std::string& name) {
    return name.empty() ? nullptr : Assets::LoadTexture(folder, name);
  };
  // Packs without a character hide its object. The pictures of the car and the cases are only
  // cleared.
  if (character) character->object->SetActive(!pack.character.empty());
  ShowPicture(character, loadIfNamed(ResourceDirectory::uiCharacterImages, pack.character));
  ShowPicture(car, loadIfNamed(ResourceDirectory::uiOfferPack, pack.carImage));
  ShowPicture(cases, loadIfNamed(ResourceDirectory::uiOfferPack, pack.extraImage));
  LoadBackground(pack.image);
}

// Shows a picture of the gold, where other chains show a car or cases.
void StoreOfferPackChainGoldScrollItem::InitData() {
  StoreOfferPackChainScrollItem::InitData();
  // The gold's picture comes from extraImage, the field that supplies the cases in other chains.
  ShowPicture(image, Assets::LoadTexture(ResourceDirectory::uiOfferPack, Pack().extraImage));
}

}  // namespace UI::Store
