#pragma once
#include "engine/core/Event.h"
#include "engine/core/Object.h"

namespace engine {
class Label;
}

namespace Corvane::Core {

class LocalizationModule;

// An object, such as a window, from which the labels below it get the texts of the present language.
struct ILocalizedContainer {
  virtual ~ILocalizedContainer() = default;
  virtual LocalizationModule* localization() const = 0;
};

// Gives the labels below it the texts of the present language, as a window does. For labels that are in no window.
class LocalizationReferencePicker : public engine::Component, public ILocalizedContainer {
 public:
  void Construct(LocalizationModule& module);
  LocalizationModule* localization() const override;

 private:
  engine::Ref<LocalizationModule> m_Localization;
};

// Shows one text on the label of its object, and follows the language. To add it, write in a .template file:
// `Title title Localize localizationId=ID_Shop`
class Localize : public engine::Component {
 public:
  const std::string& GetId() const { return m_LocalizationId; }
  void SetId(std::string id) {
    m_LocalizationId = std::move(id);
    SetDirty();
  }
  void SetDirty() { m_Dirty = true; }  // it is translated anew when it is next enabled
  engine::Event<> Localized;           // the label has got its text, and can be measured now

  void onCreated() override;
  void onEnabled() override;
  FIELDS(m_LocalizationId)

 private:
  void translate();
  std::string m_LocalizationId;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<engine::Label> m_Text;
  bool m_Dirty = true;
};

}  // namespace Corvane::Core
