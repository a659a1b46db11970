#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Layout.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/IAP.h"
#include "game/data/sheets/common/StoreCases.h"
#include "game/profile/UserData.h"
#include "game/profile/UserStoreData.h"
#include "game/services/external/PlatformStore.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace {

// Returns the picture of a gold pack: GoldPack_001 for the smallest pack that is on sale, GoldPack_002 for the next larger one …
Ref<Texture> PictureOf(const DGoldPack& gold) {
  int sizeNumber = 1;
  for (const Row<DGoldPack> pack : Data_Common::GoldPacks())
    if (pack->isActive && pack->gold < gold.gold) ++sizeNumber;
  return DPurchase::GetIcon("GoldPack_00" + std::to_string(sizeNumber));  // there are fewer than ten sizes
}
Ref<Texture> PictureOf(const DOfferPack& pack) {  // null if it has none
  std::string name = pack.extraImage;
  if (name.empty()) name = pack.carImage;
  if (name.empty()) name = pack.image;
  if (name.empty()) return nullptr;
  const bool isOfSeries = name.starts_with("Hero");  // series are also called hero events
  return Assets::LoadTexture(isOfSeries ? ResourceDirectory::uiSeries : ResourceDirectory::uiOfferPack, name);
}
Ref<Texture> PictureOf(const DPurchase& purchase) {
  if (const auto* gold = dynamic_cast<const DGoldPack*>(&purchase)) return PictureOf(*gold);
  if (const auto* storeCase = dynamic_cast<const DStoreCase*>(&purchase)) return storeCase->storeCase->GetTexture();
  if (const auto* pack = dynamic_cast<const DOfferPack*>(&purchase))
    if (const Ref<Texture> picture = PictureOf(*pack)) return picture;

  // An offer of the server has the picture of its first case, any other product its icon.
  const auto offer = Storage::User().StoreData().GetOfferData(purchase.id);
  return offer && !offer->Rewards.Cases.empty() ? offer->Rewards.Cases[0]->GetTexture() : purchase.GetIcon();
}

// Asks for confirmation, as a platform's own payment sheet would, and says that nothing is charged.
class StorePracticeSheet : public UIPopupBase {
 public:
  void Show(const DPurchase& purchase, ClosedCallback closed) {
    std::string name = purchase.NameSplit();
    std::ranges::replace(name, '\n', ' ');
    nameLabel->SetText(name);
    priceLabel->SetText(purchase.PriceString());
    const Ref<Texture> picture = PictureOf(purchase);
    image->SetTexture(picture);
    image->object->Get<FitAspect>()->SetAspect(float(picture->Width()) / float(picture->Height()));
    OnInitialise(std::move(closed));
  }
  bool IsConfirmed() const { return isConfirmed; }
  void Confirm() {
    isConfirmed = true;
    ClosePopup();
  }

  void AtDestruction() override {
    Assets::UnloadResourcesTexture(image);
    UIPopupBase::AtDestruction();
  }
  void Declare(Declaration& d) override {
    UIPopupBase::Declare(d);
    FIELD(nameLabel);
    FIELD(priceLabel);
    FIELD(image);
    CALL(Confirm);
    CALL(ClosePopup);
  }

 private:
  Ref<TextLabel> nameLabel, priceLabel;
  Ref<RawImage> image;
  bool isConfirmed = false;
};
REGISTER(StorePracticeSheet);

// Replaces the platform's store: the player confirms each purchase, but pays nothing. The game has to deliver the goods as after a
// real payment, so unfinished payments are kept in the settings.
class PracticeStore : public PlatformStore {
 public:
  void Buy(const std::string& sku, const std::string& buyer, Callback<Outcome> callback) override {
    const Row<DPurchase> purchase = ProductOf(sku);
    const auto sheet = purchase ? UIPopupManager::CreatePopup<StorePracticeSheet>(UIPopupType::StorePractice) : nullptr;
    if (!sheet) return callback(Outcome::Failed);
    sheet->Show(*purchase, To(sheet.Get(), [sku, buyer, callback](Ref<UIPopupBase> popup) {
      const auto closedSheet = popup.As<StorePracticeSheet>();
      if (!closedSheet || !closedSheet->IsConfirmed()) return callback(Outcome::Cancelled);
      AddPayment(sku, buyer);
      callback(Outcome::Paid);
    }));
  }

  std::vector<Payment> Unfinished() const override {
    std::vector<Payment> payments;
    for (auto& [transaction, payment] : Stored()) {
      // Earlier versions stored only the product's code.
      const std::string& sku = payment.IsText() ? payment.AsText() : payment["sku"].AsText();
      const std::string receipt = "practice " + sku + " " + transaction;  // server/calls/Purchases.cpp checks it
      payments.push_back({sku, transaction, receipt, payment["buyer"].AsText()});
    }
    return payments;
  }
  void Finish(const std::string& transaction) override {
    Value::Map payments = Stored();
    payments.erase(transaction);
    Store(std::move(payments));
  }

 private:
  static Row<DPurchase> ProductOf(const std::string& sku) {  // none if unknown
    for (Row<DIAP> product : Data_Common::IAP())
      if (product->SKU() == sku) return DPurchase::FindPurchaseForIAP(product);
    return nullptr;
  }
  static constexpr const char* key = "practiceStore";
  static Value::Map Stored() { return ReadJson(Settings::GetText(key, "{}")).AsMap(); }
  static void Store(Value::Map payments) {
    Settings::SetText(key, WriteJson(std::move(payments)));
    Settings::Save();
  }
  static void AddPayment(const std::string& sku, const std::string& buyer) {
    Value::Map payments = Stored();
    payments[ToHex(SecureRandom(12))] = Value::Map{{"sku", sku}, {"buyer", buyer}};
    Store(std::move(payments));
  }
};

}  // namespace

static Static<std::shared_ptr<PlatformStore>> store;

PlatformStore& PlatformStore::Instance() {
  if (!store) store = std::make_shared<PracticeStore>();
  return *store;
}
void PlatformStore::SetInstance(std::shared_ptr<PlatformStore> instance) { store = std::move(instance); }
