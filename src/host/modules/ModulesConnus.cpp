#include "host/modules/GestionnaireModules.h"

#include "foundation/ModePlateforme.h"
#include "host/Application.h"

namespace {

// The first line of a number counts. The last two belong to another product line.
constexpr STModuleConnu ktabModulesConnus[] = {
    {"KV160VM.DLL", 0, kModuleFramework | kModuleMoteur},
    {"KV160OBJ.DLL", 1, kModuleFramework | kModuleFenetres},
    {"KV160TXM.DLL", 2, kModuleFramework},
    {"KV160MAT.DLL", 3, kModuleFramework},
    {"KV160XML.DLL", 4, kModuleFramework},
    {"KV160RTF.DLL", 5, kModuleFramework},
    {"KV160GRF.DLL", 6, kModuleFramework},
    {"KV160QD.DLL", 7, kModuleFramework},
    {"KV160STD.DLL", 8, kModuleFramework},
    {"KV160PRN.DLL", 9, kModuleFramework},
    {"KV160COM.DLL", 10, kModuleFramework},
    {"KV160JAV.DLL", 11, kModuleFramework},
    {"KV160AGT.DLL", 12, kModuleFramework},
    {"KV160OLE.DLL", 13, kModuleFramework},
    {"KV160TRS.DLL", 14, 0},
    {"KV160ORA.DLL", 15, 0},
    {"KV160SQS.DLL", 16, 0},
    {"KV160OLDB.DLL", 17, 0},
    {"KV160RPL.DLL", 18, kModuleFramework},
    {"KV160DB.DLL", 19, 0},
    {"kv160net1.dll", 20, 0},
    {"KV160ETAT.DLL", 21, kModuleFramework},
    {"KV160GRV.DLL", 22, kModuleFramework},
    {"KV160IMG.DLL", 25, kModuleFramework},
    {"KV160CPL.DLL", 26, 0},
    {"kv160plm", 27, kModuleFramework},
    {"KV160SQL.DLL", 28, 0},
    {"KV160HTML.DLL", 29, 0},
    {"KV553QD.DLL", 30, 0},
    {"KV160PAGE.DLL", 31, kModuleFramework | kModulePages},
    {"KV160MSQL.DLL", 32, 0},
    {"KV160IFMX.DLL", 33, 0},
    {"KV160DB2.DLL", 34, 0},
    {"KV160SYB.DLL", 35, 0},
    {"KV160PDF.DLL", 37, kModuleFramework},
    {"KV160PRGS.DLL", 38, 0},
    {"KV160PostgreSQL.DLL", 39, 0},
    {"KV160BARC.DLL", 40, kModuleFramework},
    {"KV160CE.DLL", 41, kModuleFramework},
    {"KV160ZIP.DLL", 42, kModuleFramework},
    {"KV160PCL.DLL", 44, 0},
    {"KV160XLS.DLL", 46, kModuleFramework},
    {"KV160NXML.DLL", 47, 0},
    {"KV160COD.DLL", 48, kModuleFramework},
    {"KV160MESS.DLL", 52, kModuleFramework},
    {"KV160ACTION.DLL", 53, kModuleFramework},
    {"KV160TEST.DLL", 54, kModuleFramework},
    {"KV160XAML.DLL", 55, 0},
    {"kv160net2.dll", 56, 0},
    {"KV160SQLServer.DLL", 57, 0},
    {"KV160IMG2.DLL", 58, 0},
    {"KV160UNI.DLL", 59, 0},
    {"KV160GGL.DLL", 60, kModuleFramework},
    {"KV160PNT.DLL", 61, kModuleFramework},
    {"KV160VZWS.DLL", 62, kModuleFramework},
    {"kv160sqlite.dll", 63, 0},
    {"kv160net4.dll", 64, 0},
    {"kvxxxfab.dll", 65, kModuleFramework},
    {"kvxxxsimu", 66, kModuleFramework},
    {"kv160qdoledbprovider.dll", 404, 0},
    {"KV160QDO.DLL", 401, 0},
    {"KV160AUX.DLL", 100, kModuleFramework},
    {"KV160AUX.DLL", 101, 0},
};

}  // namespace

const STModuleConnu* pstGetModuleConnu(uint32_t nModule, uint32_t nPlateforme) {
  for (const STModuleConnu& st : ktabModulesConnus) {
    if (st.nModule != nModule) continue;
    const bool bWeb = nPlateforme == kModeWeb;
    if (bWeb ? st.nDrapeaux & kModuleFenetres && !(gnModeHote & kHoteFenetresWeb)
             : (st.nDrapeaux & kModulePages) != 0) {
      continue;
    }
    return &st;
  }
  return nullptr;
}
