return {
  title = 'Welcome to Willowmere', content = 'What you build here stays, and so do those who help you.',
  picture = 'ui://Resources/lantern',
}
