#pragma once
#include "framework/basics/TemplatePools.h"

namespace Corvane::Core {

// Lends parts of windows that are needed only for a short time, each made from a template with its class's name. Every
// menu has a pool:
//
//   NEEDS(m_Pool)
//   auto* tip = m_Pool->Rent<TooltipGui>(&object());
//   m_Pool->Return(tip);
//
// Things that stay in their window are better off in Tiles or a RowList.
class GuiPool : public TemplatePools {
 public:
  template <class T> T* Rent(engine::Object* parent) {  // as the parent's last child, switched on
    T* rented = TemplatePools::Rent<T>();
    if (!rented) return nullptr;
    rented->object().setParent(parent, engine::Keep::Local);
    rented->object().setActive(true);
    return rented;
  }
};

}  // namespace Corvane::Core
