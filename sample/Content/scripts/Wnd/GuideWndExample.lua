return {
  title = 'The cellar', story = 'Each floor is left once nobody fights there any more. What you find is yours when you come up again.',
}
