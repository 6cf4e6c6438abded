export { CloudBackupHistoryScreen as default } from '@/backup-sync/cloud-backup-history-screen'
