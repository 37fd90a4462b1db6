#include "game/shop/vip/VipRecord.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

template <class Each> void fields(VipDataRaw::Subscription& r, Each each) {
  each("expirationDate", r.expirationDate);
  each("productId", r.productId);
  each("isTrial", r.isTrial);
}
template <class Each> void fields(VipDataRaw& r, Each each) { each("subs", r.subscription); }
JSON_RECORD(VipDataRaw)

}  // namespace QV::Meta
