#include "game/services/external/CustomerSupport.h"
#include "engine/core/Static.h"
#include "game/boot/Main.h"
#include "game/data/DCopy.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/profile/UserData.h"

using engine::Value;

namespace {

class SupportWebsite : public CustomerSupport {
 public:
  // Ignores the last two arguments: the website needs no data about the player, and OpenExternalURL adds the language.
  void Open(const std::string& article, const std::string& /*language*/, const Value& /*issueFields*/) override {
    const std::string& articleList = Data_Common::ExternalLinks().Settings_Support()->URL();
    Main::OpenExternalURL(article.empty() ? articleList : articleList + "/" + article);
  }
};

}  // namespace

static engine::Static<std::shared_ptr<CustomerSupport>> support;
CustomerSupport& CustomerSupport::Instance() {
  if (!support) support = std::make_shared<SupportWebsite>();
  return *support;
}
void CustomerSupport::SetInstance(std::shared_ptr<CustomerSupport> instance) { support = std::move(instance); }

Value CustomerSupport::GetCustomIssueFields() {
  const UserData& user = Storage::User();
  // In the format of the support service on other platforms
  return Value::Map{{"fullPrivacy", user.IsAdult() ? "no" : "yes"},
      {"metadata", Value::Map{{"userid", std::to_string(user.UserID())}, {"displayname", user.DisplayName()}}}};
}

std::string CustomerSupport::LanguageCode() {
  using enum DCopy::eLanguage;
  const auto language = DCopy::Language();
  if (language == zh) return "zh-Hans";
  if (language == zt) return "zh-Hant";
  return std::string(engine::EnumNames<DCopy::eLanguage>::Of(language));
}
