/*
 * Does the work of the DataAccessObject templates that needs no more than the type's name:
 * reporting, refusing and guarding a load.
 */
#include "framework/modules/DataAccessObject.h"

#include <stdexcept>

#include "engine/core/Log.h"

namespace Corvane::Core {

void reportNull(const std::type_info& object) {
  engine::logError("Can not load null data for: " + engine::className(object));
}

void throwWrongRecord(const std::type_info& given, const std::type_info& wanted) {
  std::string text = "can not cast " + engine::className(given) + " to " + engine::className(wanted);
  engine::logError(text);
  throw std::invalid_argument(text);
}

void guardLoad(const std::type_info& object, const std::function<void()>& call) {
  try {
    call();
  } catch (...) {
    // The exception ends here. If OnLoaded throws, the observers aren't told, though m_RawData
    // already holds the new record.
    engine::logCaught("loading " + engine::className(object));
  }
}

}  // namespace Corvane::Core
