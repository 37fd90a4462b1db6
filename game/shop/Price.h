#pragma once
#include "framework/content/Cost.h"
#include "framework/content/config/Cells.h"
#include "framework/content/config/Json.h"

namespace QV::Meta {

inline Server::Cost priceIn(const JsonText& cell) {
  Server::Cost cost;
  readJsonText(cell.text, cost);
  return cost;
}

}  // namespace QV::Meta
