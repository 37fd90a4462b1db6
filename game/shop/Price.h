#pragma once
#include "framework/content/Cost.h"
#include "framework/content/config/Cells.h"
#include "framework/content/config/Json.h"

namespace QV::Meta {

// One that can't be read is that of a product which no store has: nobody gets it, and the rest of the shop lives.
inline Server::Cost priceIn(const JsonText& cell) {
  Server::Cost cost;
  try {
    readJsonText(cell.text, cost);
  } catch (const std::exception&) {
    cost = {.currency = Server::Currency::RealMoney};
  }
  return cost;
}

}  // namespace QV::Meta
