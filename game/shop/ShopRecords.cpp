#include "game/shop/ShopRecords.h"

#include "framework/content/Cost.h"
#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

template <class Each> void fields(ShopPartDataRaw& r, Each each) {
  each("times", r.nextPurchaseTime);
  each("use", r.purchasedCount);
}
JSON_RECORD(ShopPartDataRaw)

bool ShopPartDataRaw::CanPurchase(const std::string& slot, int limit, int64_t now) const {
  const auto next = nextPurchaseTime.find(slot);
  if (next != nextPurchaseTime.end() && next->second > now) return false;
  const auto count = purchasedCount.find(slot);
  return limit <= 0 || count == purchasedCount.end() || count->second < limit;
}

}  // namespace QV::Meta
JSON_RECORD(QV::Server::Cost)
