return {
  { name = 'Bob', time = '18:40', about = 'took: Carrot' }, { name = 'Bob', time = '18:32', about = 'visited' },
  { name = 'Mirabel of the Hollow', time = '09:05', about = 'visited' },
}
