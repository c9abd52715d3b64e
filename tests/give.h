#pragma once
#include "localserver/testclient.h"
#include "qngame/shared/item/BagController.h"

/// Sends the client an item of the player, as the server would. It replaces any other item in the same package and cell.
inline void give(TestClient& client, const Item& item) {
  const i64 idOfCell = i64(item.package_type) * 1000 + item.grid;
  client.server(s2c::bag_update{.package_type = i64(item.package_type),
                                .item_ids = {item.item_id ? item.item_id : idOfCell},
                                .item_types = {item.item_type},
                                .nums = {item.item_num},
                                .grids = {item.grid}});
}
