#pragma once

#include <cstdint>
#include <vector>

/// What can be sorted through its positions. Comparisons give below, at or above 0 as the first sorts before,
/// with or after the second. False stops the sort.
struct IXTriable {
  virtual int32_t nGetNombre() = 0;  // -1: failure
  virtual bool bCompare(int32_t nPremier, int32_t nSecond, int32_t& nOrdre) = 0;
  virtual bool bEchange(int32_t nPremier, int32_t nSecond) = 0;

 protected:
  ~IXTriable() = default;
};

/// What can be searched through its positions.
struct IXRecherchable {
  virtual int32_t nGetNombre() = 0;
  virtual bool bCompare(int32_t nPremier, int32_t nSecond, int32_t& nOrdre) = 0;
  /// 0: the element matches the key. Below 0: the key sorts before the element.
  virtual bool bCompareCle(int32_t nPosition, int32_t& nOrdre) = 0;

 protected:
  ~IXRecherchable() = default;
};

/// Sorts element numbers instead of the elements; equal ones keep their order.
class CXTriIndexe : public IXTriable {
 public:
  explicit CXTriIndexe(int32_t nNombre);  // the elements 0 to nNombre - 1
  int32_t nGetNombre() override { return static_cast<int32_t>(m_indices.size()); }
  bool bCompare(int32_t nPremier, int32_t nSecond, int32_t& nOrdre) final;
  bool bEchange(int32_t nPremier, int32_t nSecond) final;
  virtual bool bCompareElements(int32_t nPremier, int32_t nSecond, int32_t& nOrdre) = 0;

  const std::vector<int32_t>& indices() const { return m_indices; }

 protected:
  ~CXTriIndexe() = default;

 private:
  std::vector<int32_t> m_indices;
};

/// False when an operation failed: the order is then partial.
[[nodiscard]] bool TrieInterfaceIndexee(IXTriable& elements);
[[nodiscard]] bool TrieSelection(IXTriable& elements, int32_t nPremier, int32_t nDernier);

/// Binary search. 0: done, with the position or -1; 1: the elements are out of order; 2: an operation failed.
int nChercheDichotomie(IXRecherchable& elements, int32_t& nIndice, bool bVerifieOrdre);
/// Linear search from a position on, forwards or backwards. False when an operation failed.
[[nodiscard]] bool bChercheSequentiel(IXRecherchable& elements, int32_t nDebut, bool bEnAvant,
                                      int32_t& nIndice);
