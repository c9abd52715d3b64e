#pragma once
#include "localserver/testclient.h"
#include "qngame/shared/item/BagController.h"

/// Sends the client that the player owns an item, as the server would. It replaces any other item in the same package and cell.
inline void give(TestClient& client, const Item& item) {
  const i64 id = item.item_id ? item.item_id : i64(item.package_type) * 1000 + item.grid;
  client.server(s2c::bag_update{i64(item.package_type), {id}, {item.item_type}, {item.item_num}, {item.grid}, {}, {}, {}});
}
