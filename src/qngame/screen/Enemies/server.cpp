/*
 * Stores the PK mode that a player asks for, once its number proves valid.
 */
#include "localserver/growth.h"
#include "qngame/screen/Enemies/messages.h"

static const Answer<c2s::change_pk_mode> mode{[](Session& s, const c2s::change_pk_mode& m) {
  if (m.mode < PK_MODE_PEACE || m.mode >= PK_MODE_END) return s.refuse("没有这种模式");
  setAttributes(s, OfPlayer, {ROLEATTRIB_PK_MODE}, {m.mode});
}};
